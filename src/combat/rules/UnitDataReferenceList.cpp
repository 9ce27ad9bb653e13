/*
 * Names the one field of UnitDataReferenceList for the FIELDS macro.
 */
#include "combat/rules/UnitDataReferenceList.h"

FIELDS(UnitDataReferenceList, list)
