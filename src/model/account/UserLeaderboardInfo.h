/*
 * Keeps the player's claims, attempts and reset times for each leaderboard.
 */
#pragma once
#include "engine/base/Fields.h"

/// What the player has taken and tried on one leaderboard.
struct UserLeaderboard {
    RECORD(UserLeaderboard)
    std::string LeaderboardDataId;
    double LastClaimedRewardDateTime = 0;
    int HighestRankSinceLastClaim = 0;
    int TotalDailyScoreAttempts = 0;
    double LastDailyScoreReset = 0;
    double LastMigrationDateTime = 0;
};
// The record repeats its leaderboard in LeaderboardDataId, so it can be understood without its
// key.
DICTIONARY(StringUserLeaderboardDictionary, std::string, UserLeaderboard)

struct UserLeaderboardInfo {
    RECORD(UserLeaderboardInfo)
    StringUserLeaderboardDictionary Leaderboards;
};
