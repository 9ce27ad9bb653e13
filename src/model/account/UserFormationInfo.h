/*
 * Keeps a level for each formation, as integers under string keys.
 */
#pragma once
#include "model/data/Dictionaries.h"

struct UserFormationInfo {
    RECORD(UserFormationInfo)
    StringIntDictionary FormationLevel;
};
