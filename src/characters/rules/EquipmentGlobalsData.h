#pragma once
#include "model/CostData.h"
#include "model/LootRarityData.h"
#include "model/StaticData.h"

/// What all gear shares. There is one.
struct EquipmentGlobalsData : StaticData {
    RECORD(EquipmentGlobalsData, StaticData)
    Array<Color> _tierColors;                          // by gear tier
    CostCollection _softCurrencyCraftingCostsPerTier;  // from tier 1
    std::vector<LootRarityData> _lootRarityData;
};
