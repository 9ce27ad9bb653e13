/*
 * Tells whether an account belongs to an alliance; a join that is still pending doesn't count.
 */
#include "model/account/AccountUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"

bool AccountUtility::IsInAlliance(const UserAccount& account) {
    // AllianceInfo must not be null here, as it is in an account fresh from GetNullEmpty.
    return !account.AllianceInfo->AllianceId.empty() && !account.AllianceInfo->PendingJoin;
}
