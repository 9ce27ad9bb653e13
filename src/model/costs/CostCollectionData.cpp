/*
 * Registers the price list of a shared cost record.
 */
#include "model/costs/CostCollectionData.h"

FIELDS(CostCollectionData, _costs)
