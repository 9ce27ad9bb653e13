/*
 * Registers `_guid`, the one field that all records share.
 */
#include "model/data/StaticData.h"

FIELDS(StaticData, _guid)
