#pragma once
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// What one expedition slot pays, by its level.
struct ExpeditionSlotData : StaticData {
    RECORD(ExpeditionSlotData, StaticData)
    std::vector<LootBoxDataReference> _rewardsPerUpgrade;
};
