/*
 * Wraps a vector of references to units in a record of its own.
 */
#pragma once
#include "model/data/StaticDataReference.h"

struct UnitDataReferenceList {
    RECORD(UnitDataReferenceList)
    std::vector<UnitDataReference> list;
};
