/*
 * Stores a pet as a single string, the id of its record.
 */
#pragma once
#include "engine/base/Fields.h"

struct Pet {
    RECORD(Pet)
    std::string PetDataId;
};
