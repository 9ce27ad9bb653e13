#pragma once
#include "model/StaticData.h"
#include "model/StaticDataReference.h"

/// What one expedition slot pays, by its level.
struct ExpeditionSlotData : StaticData {
    RECORD(ExpeditionSlotData, StaticData)
    std::vector<LootBoxDataReference> _rewardsPerUpgrade;
};
