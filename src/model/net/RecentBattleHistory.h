/*
 * Keeps a list of battle results, held by value, under one id.
 */
#pragma once
#include "model/net/BattleResult.h"

struct RecentBattleHistory {
    RECORD(RecentBattleHistory)
    std::string Id;
    std::vector<BattleResult> BattleResults;
};
