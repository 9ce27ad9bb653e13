/*
 * Keeps formation levels as whole numbers, each under a string key.
 */
#pragma once
#include "model/Dictionaries.h"

struct UserFormationInfo {
    RECORD(UserFormationInfo)
    StringIntDictionary FormationLevel;
};
