#include "battle_setup/rules/LeaderboardResult.h"
#include "net/rules/BattleResult.h"

FIELDS(LeaderboardEntry, BattleResult, BattleResultId, TotalEntries, Score, Rank, RewardClaimed, LeaderboardId, LeaderboardDataId,
       OwnerId, OwnerName, OwnerPortrait, OwnerTitle, OwnerAllianceId, OwnerAllianceName)
FIELDS(LeaderboardResult, LeaderboardId, LeaderboardDataId, StartDate, TopEntries, UserEntry, BottomRankEntry,
       NextPrizeTierRankEntry, LootEarned, PreviouslyClaimed, ClaimPrizeRank)
