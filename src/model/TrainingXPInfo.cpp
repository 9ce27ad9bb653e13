/*
 * Names TrainingXP as the one field of its record, in Common.Account.
 */
#include "model/TrainingXPInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(TrainingXPInfo, TrainingXP)
