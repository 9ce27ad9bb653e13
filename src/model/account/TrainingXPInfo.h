/*
 * Holds an account's training XP in a record of its own.
 */
#pragma once
#include "engine/base/Fields.h"

struct TrainingXPInfo {
    RECORD(TrainingXPInfo)
    int TrainingXP = 0;
};
