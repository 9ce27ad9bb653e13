/*
 * Lists the fields of UserAllianceInfo for JSON, under the namespace Common.Account.
 */
#include "model/account/UserAllianceInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserAllianceInfo, AllianceId, JoinTimestamp, PendingJoin, OldAllianceId, LastStatueClaimTime)
