#pragma once
#include "engine/base/Fields.h"

/// Who the player is to others.
struct UserInfo {
    RECORD(UserInfo)
    std::string GuildName;  // the player's name
    std::string UserIcon;   // id of a portrait; empty is the default one
    std::string UserTitle;
    bool IsAdmin = false;
    bool IsSuspectedCheater = false;
};
