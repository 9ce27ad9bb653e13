#pragma once
#include "model/loot/LootData.h"

struct UnitData;

/// Somebody who comes in by the door, with what he brings. The account has it already.
struct GachaRewardMomentDataBlob {
    UnitData* Unit = nullptr;
    int ShardsEarnedTotal = 0;
    bool IsNew = false;
    bool ShowShardBonus = false;
    LootData OriginalLoot;
    std::string Model;  // his figure's template, or nothing if that can't be had
};
