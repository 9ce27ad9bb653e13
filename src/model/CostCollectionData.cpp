/*
 * Registers the shared price list as this record's own field.
 */
#include "model/CostCollectionData.h"

FIELDS(CostCollectionData, _costs)
