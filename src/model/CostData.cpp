/*
 * Registers the fields of a single price and of a price list.
 */
#include "model/CostData.h"

FIELDS(CostData, _currency, _energy, _craftItem, _amount, _isAllianceCost)

JSON_NAMESPACE("Common.GameData")
FIELDS(CostCollection, _costs)
