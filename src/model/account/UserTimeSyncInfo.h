#pragma once
#include "engine/base/Fields.h"

struct UserTimeSyncInfo {
    RECORD(UserTimeSyncInfo)
    double UnixServerTime = 0;  // when the server wrote this
    double LastLoginTime = 0;
    double LastLoginDate = 0;
};
