/*
 * Holds one record: an id and a flag that starts out off.
 */
#pragma once
#include "engine/base/Fields.h"

struct MaintenanceModeConfig {
    RECORD(MaintenanceModeConfig)
    std::string Id;
    bool Enabled = false;
};
