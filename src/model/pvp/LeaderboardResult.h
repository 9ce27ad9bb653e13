#pragma once
#include "model/loot/LootData.h"

struct BattleResult;

/// A row of a leaderboard: whose score, and for which battle.
struct LeaderboardEntry {
    RECORD(LeaderboardEntry)
    Shared<::BattleResult> BattleResult;
    std::string BattleResultId;
    int TotalEntries = 0;
    int Score = 0;
    int Rank = 0;  // from 1; 0 is none
    bool RewardClaimed = false;
    std::string LeaderboardId;  // of this cycle's board
    std::string LeaderboardDataId;
    std::string OwnerId;
    std::string OwnerName;
    std::string OwnerPortrait;
    std::string OwnerTitle;
    std::string OwnerAllianceId;
    std::string OwnerAllianceName;
};
DICTIONARY(StringLeaderboardEntryDictionary, std::string, LeaderboardEntry)

/// A leaderboard as the server shows it to a player, and what he earned there.
struct LeaderboardResult {
    RECORD(LeaderboardResult)
    std::string LeaderboardId;
    std::string LeaderboardDataId;
    std::string StartDate;  // "2025-03-03T00:00:00Z"
    std::vector<LeaderboardEntry> TopEntries;
    Shared<LeaderboardEntry> UserEntry;
    Shared<LeaderboardEntry> BottomRankEntry;
    Shared<LeaderboardEntry> NextPrizeTierRankEntry;
    std::vector<LootData> LootEarned;
    bool PreviouslyClaimed = false;
    int ClaimPrizeRank = -1;
};
