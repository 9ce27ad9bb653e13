/*
 * Takes an account with a non-empty alliance id as a member.
 */
#include "model/AccountUtility.h"
#include "model/UserAccount.h"
#include "model/UserAllianceInfo.h"

bool AccountUtility::IsInAlliance(const UserAccount& account) { return !account.AllianceInfo->AllianceId.empty(); }
