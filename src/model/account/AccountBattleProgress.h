#pragma once
#include "model/data/Dictionaries.h"

ENUM(BattleProgressState, NotCompleted, Star1, Star2, Star3)

/// The player's best in one battle.
struct AccountBattleProgress {
    RECORD(AccountBattleProgress)
    std::string BattleId;
    BattleProgressState Progress = BattleProgressState::NotCompleted;
    float MaxDamageDealt = 0;
    StringIntDictionary LootDropped;  // by loot box
};
DICTIONARY(StringAccountBattleProgressDictionary, std::string, AccountBattleProgress)
