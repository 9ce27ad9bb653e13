/*
 * Lists the serialised fields of the shared powerstone and board rules.
 */
#include "model/characters/ModGlobalsData.h"

FIELDS(ModGlobalsData, _substatList, _unequipCostsByTier, _softCurrencyFusionCostsPerTier, _modBoardCharacterLevelRequirements,
       _modBoardLevelUpCosts, _maxTotalMods, _maxModFusionTier)
