/*
 * Registers the fields of a redeemable code under their JSON namespace.
 */
#include "model/loot/RedeemableLoot.h"

JSON_NAMESPACE("Common.Redeemable")
FIELDS(RedeemableLoot, Id, RedeemCode, CreationDate, ExpirationDate, SenderId, State, TotalRedemptions, MaxRedemptions, Loot)
