/*
 * Lists the one field of UnitDataReferenceList.
 */
#include "model/units/UnitDataReferenceList.h"

FIELDS(UnitDataReferenceList, list)
