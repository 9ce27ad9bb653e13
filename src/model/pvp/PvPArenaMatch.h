#pragma once
#include "engine/base/Fields.h"

struct BattleResult;

/// An opponent whom the arena offers: the squad that he last fought with.
struct PvPArenaMatch {
    RECORD(PvPArenaMatch)
    Shared<::BattleResult> BattleResult;
    std::string OpponentId;
    int OpponentRank = 0;
};
