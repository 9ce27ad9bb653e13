#include "model/characters/EquipmentGlobalsData.h"

FIELDS(EquipmentGlobalsData, _tierColors, _softCurrencyCraftingCostsPerTier, _lootRarityData)
NOT_IN_JSON(EquipmentGlobalsData, _tierColors)
