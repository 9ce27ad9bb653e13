/*
 * Lists the three time fields of UserTimeSyncInfo for JSON, under Common.Account.
 */
#include "model/account/UserTimeSyncInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserTimeSyncInfo, UnixServerTime, LastLoginTime, LastLoginDate)
