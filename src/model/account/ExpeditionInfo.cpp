/*
 * Lists the fields of the account's expeditions and their limits.
 */
#include "model/account/ExpeditionInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(ExpeditionInfo, Expeditions, LastExpeditionUpdate, CurrentMaxExpeditions, MaxUpgradeLevel)
