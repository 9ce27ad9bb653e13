/*
 * Ties the group, user and membership records to their JSON fields, all under one namespace, with
 * no logic of its own.
 */
#include "model/alliance/ApiGroup.h"

JSON_NAMESPACE("Common.Alliance")
FIELDS(ApiGroup, id, avatarUrl, createTime, creatorId, description, edgeCount, langTag, maxCount, metadata, name, open,
       updateTime)
FIELDS(ApiUser, id, avatarUrl, createTime, displayName, edgeCount, facebookId, gamecenterId, googleId, langTag, location,
       metadata, online, steamId, timezone, updateTime, username, appleId, facebookInstantGameId)
FIELDS(GroupUserListGroupUser, state, user)
