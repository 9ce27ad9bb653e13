/*
 * Lists the fields of UserInfo, with GuildName never written as null.
 */
#include "model/account/UserInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserInfo, GuildName, UserIcon, UserTitle, IsAdmin, IsSuspectedCheater)
NEVER_NULL_IN_JSON(UserInfo, GuildName)
