#pragma once
#include "engine/base/Fields.h"

ENUM(AchievementState, InProgress, ReadyToCollect, Claimed)

/// How far the player is in one achievement.
struct Achievement {
    RECORD(Achievement)
    std::string AchievementId;
    std::vector<int> Progress;  // by goal
    AchievementState State = AchievementState::InProgress;
    bool PremiumClaimed = false;
};
DICTIONARY(StringAchievementDictionary, std::string, Achievement)

struct AchievementInfo {
    RECORD(AchievementInfo)
    StringAchievementDictionary Achievements;
    double LastDailyRefresh = 0;
};
