/*
 * Names FormationLevel as the one field of its record, in Common.Account.
 */
#include "model/UserFormationInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserFormationInfo, FormationLevel)
