/*
 * Lists the fields of one leaderboard's record and of the dictionary around them.
 */
#include "model/account/UserLeaderboardInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserLeaderboard, LeaderboardDataId, LastClaimedRewardDateTime, HighestRankSinceLastClaim, TotalDailyScoreAttempts,
       LastDailyScoreReset, LastMigrationDateTime)
FIELDS(UserLeaderboardInfo, Leaderboards)
