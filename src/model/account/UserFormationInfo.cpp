/*
 * Lists the single field of UserFormationInfo for JSON, under Common.Account.
 */
#include "model/account/UserFormationInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserFormationInfo, FormationLevel)
