/*
 * Wraps a plain list of unit references as a record.
 */
#pragma once
#include "model/StaticDataReference.h"

struct UnitDataReferenceList {
    RECORD(UnitDataReferenceList)
    std::vector<UnitDataReference> list;
};
