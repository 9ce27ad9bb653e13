/*
 * Names Items as the one field of its record, in Common.Account.
 */
#include "model/UserInventory.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserInventory, Items)
