#pragma once
#include "net/rules/BattleResult.h"

struct RecentBattleHistory {
    RECORD(RecentBattleHistory)
    std::string Id;
    std::vector<BattleResult> BattleResults;
};
