/*
 * Lists the single field of UserInventory for JSON, under Common.Account.
 */
#include "model/account/UserInventory.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserInventory, Items)
