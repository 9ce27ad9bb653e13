/*
 * Lists the fields of the arena record and of the record that wraps it.
 */
#include "model/account/UserRankedCompetitionInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserPvPArenaInfo, HighestRank, LastRank, LastBattleResultId, CurrentMatchStartTime, CurrentMatchBattleResultId,
       CurrentMatchOpponentId)
FIELDS(UserRankedCompetitionInfo, PvPArenaInfo)
