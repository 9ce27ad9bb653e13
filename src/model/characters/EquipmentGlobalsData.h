#pragma once
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"
#include "model/loot/LootRarityData.h"

/// What all gear shares. There is one.
struct EquipmentGlobalsData : StaticData {
    RECORD(EquipmentGlobalsData, StaticData)
    Array<Color> _tierColors;                          // by gear tier
    CostCollection _softCurrencyCraftingCostsPerTier;  // from tier 1
    std::vector<LootRarityData> _lootRarityData;

    /// A tier beyond the colours has the last one.
    Color TierColor(int tier) const;
};
