/*
 * Plain records for a group, a user and a user's place in a group. A membership holds its user by
 * value, so one entry carries both the standing and the whole profile.
 */
#pragma once
#include "engine/base/Fields.h"

// Groups and users as the realtime server describes them.

struct ApiGroup {
    RECORD(ApiGroup)
    std::string id;
    std::string avatarUrl;
    // Times stay text in these records; nothing here parses them.
    std::string createTime;
    std::string creatorId;
    std::string description;
    int edgeCount = 0;  // members
    std::string langTag;
    int maxCount = 0;
    // Kept as one unparsed string.
    std::string metadata;
    std::string name;
    bool open = false;
    std::string updateTime;
};

struct ApiUser {
    RECORD(ApiUser)
    std::string id;
    std::string avatarUrl;
    std::string createTime;
    std::string displayName;
    int edgeCount = 0;
    std::string facebookId;
    std::string gamecenterId;
    std::string googleId;
    std::string langTag;
    std::string location;
    std::string metadata;
    bool online = false;
    std::string steamId;
    std::string timezone;
    std::string updateTime;
    std::string username;
    std::string appleId;
    std::string facebookInstantGameId;
};

/// A member of a group; `state` is his AllianceRole.
struct GroupUserListGroupUser {
    RECORD(GroupUserListGroupUser)
    int state = 0;
    ApiUser user;
};
