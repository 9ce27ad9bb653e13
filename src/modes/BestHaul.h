#pragma once
#include "model/loot/LootData.h"

struct AccountBattleProgress;
struct BattleData;

/// What the player once brought home from a battle that is fought for what its enemies drop.
struct BestHaul {
    /// `progress` may be none.
    BestHaul(const AccountBattleProgress* progress, const BattleData& battle);

    int Boxes = 0;  // different ones
    std::vector<LootData> Loot;
};
