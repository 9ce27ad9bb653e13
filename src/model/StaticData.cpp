/*
 * Names _guid as the one field that StaticData itself adds to a record.
 */
#include "model/StaticData.h"

FIELDS(StaticData, _guid)
