/*
 * Names the fields that carry a list of battles in JSON.
 */
#include "model/net/RecentBattleHistory.h"

JSON_NAMESPACE("Common.RecentBattles")
FIELDS(RecentBattleHistory, Id, BattleResults)
