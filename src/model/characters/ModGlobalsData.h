#pragma once
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"
#include "model/stats/StatModifier.h"

/// What all powerstones and boards share. There is one.
struct ModGlobalsData : StaticData {
    RECORD(ModGlobalsData, StaticData)
    StatTypeStatModifierWeightedListDictionary _substatList;
    CostCollection _unequipCostsByTier;  // these two from tier 1
    CostCollection _softCurrencyFusionCostsPerTier;
    std::vector<int> _modBoardCharacterLevelRequirements;  // these two from board level 1, to raise it
    CostCollection _modBoardLevelUpCosts;
    int _maxTotalMods = 0;
    int _maxModFusionTier = 0;
};
