/*
 * Lists the fields of a player's best in one battle.
 */
#include "model/account/AccountBattleProgress.h"

JSON_NAMESPACE("Common.Account")
FIELDS(AccountBattleProgress, BattleId, Progress, MaxDamageDealt, LootDropped)
