/*
 * Keeps the player's arena ranks, last battle and current match, wrapped in one record for ranked
 * competition.
 */
#pragma once
#include "engine/base/Fields.h"

struct UserPvPArenaInfo {
    RECORD(UserPvPArenaInfo)
    int HighestRank = 0;
    int LastRank = 0;
    std::string LastBattleResultId;
    double CurrentMatchStartTime = 0;
    std::string CurrentMatchBattleResultId;
    std::string CurrentMatchOpponentId;
};

struct UserRankedCompetitionInfo {
    RECORD(UserRankedCompetitionInfo)
    UserPvPArenaInfo PvPArenaInfo;
};
