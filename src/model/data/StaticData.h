#pragma once
#include "engine/base/Fields.h"

/// Base of every record that the content brings: tuning that is the same for all players. Ids are one space across all kinds.
struct StaticData : VirtualRecord {
    RECORD(StaticData)
    std::string _guid;
};
