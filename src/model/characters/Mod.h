#pragma once
#include "model/stats/StatType.h"

/// A powerstone.
struct Mod {
    RECORD(Mod)
    int ModId = 0;  // unique in the account
    std::string ModDataId;
    int PrimaryStatModifierIndex = 0;  // which of the record's primary modifiers it rolled
    StatTypeIntDictionary SubStats;
    std::string CharacterEquipped;
    std::string ModBoardEquipped;
    bool Locked = false;
};
