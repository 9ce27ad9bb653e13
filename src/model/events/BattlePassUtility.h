#pragma once
#include "engine/base/Fields.h"

struct AchievementData;
struct ScheduledEventData;
struct UserAccount;

/// What of a battle pass is open to the player, and what he can collect now.
struct BattlePassUtility {
    /// The premium half.
    static bool HasPremium(const UserAccount& account, const ScheduledEventData* event);
    /// Missions behind the free ones belong to the premium half.
    static bool IsMissionOpen(const UserAccount& account, const ScheduledEventData* event, const std::string& missionId);

    /// The experience at which a level opens, and what of it is in the purse.
    static int ThresholdOf(const AchievementData* level);
    static int ExperienceFor(const UserAccount& account, const AchievementData* level);
    static bool IsLevelUnlocked(const UserAccount& account, const AchievementData* level);
    static bool IsPremiumUnlocked(const UserAccount& account, const AchievementData* level);
    static bool CanCollectPremium(const UserAccount& account, const AchievementData* level);
};
