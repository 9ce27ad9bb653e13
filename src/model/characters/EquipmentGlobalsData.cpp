/*
 * Lists the shared gear fields for serialisation and picks tier colours.
 */
#include "model/characters/EquipmentGlobalsData.h"

FIELDS(EquipmentGlobalsData, _tierColors, _softCurrencyCraftingCostsPerTier, _lootRarityData)
NOT_IN_JSON(EquipmentGlobalsData, _tierColors)

Color EquipmentGlobalsData::TierColor(int tier) const {
    // With three colours, tier 5 gives index 2 and tier -1 index 0. The empty check also keeps
    // clamp's upper bound from being -1.
    return _tierColors.empty() ? Color() : _tierColors[size_t(std::clamp(tier, 0, int(_tierColors.size()) - 1))];
}
