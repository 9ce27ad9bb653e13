/*
 * Lists the one field of the account's training XP.
 */
#include "model/account/TrainingXPInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(TrainingXPInfo, TrainingXP)
