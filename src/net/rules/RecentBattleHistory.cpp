#include "net/rules/RecentBattleHistory.h"

JSON_NAMESPACE("Common.RecentBattles")
FIELDS(RecentBattleHistory, Id, BattleResults)
