/*
 * Registers the fields of leaderboard rows and results, and includes the full BattleResult, which
 * the header merely declares, for the row that refers to it.
 */
#include "model/pvp/LeaderboardResult.h"
#include "model/net/BattleResult.h"

FIELDS(LeaderboardEntry, BattleResult, BattleResultId, TotalEntries, Score, Rank, RewardClaimed, LeaderboardId, LeaderboardDataId,
       OwnerId, OwnerName, OwnerPortrait, OwnerTitle, OwnerAllianceId, OwnerAllianceName)
FIELDS(LeaderboardResult, LeaderboardId, LeaderboardDataId, StartDate, TopEntries, UserEntry, BottomRankEntry,
       NextPrizeTierRankEntry, LootEarned, PreviouslyClaimed, ClaimPrizeRank)
