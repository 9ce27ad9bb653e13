#pragma once
#include "model/achievements/AchievementData.h"

struct UserAccount;

/// What the tavern book lists, and whether something there waits to be collected.
struct TavernBookUtility {
    /// The furthest first, the claimed last.
    static std::vector<AchievementData*> GetListOfAchievementsByCategory(AchievementCategory type, const UserAccount& account);
    static bool AchievementCategoryReadytoCollect(AchievementCategory category, const UserAccount& account);
    /// Of those for a faction's members.
    static bool GuildMemberAchievementReadytoCollect(const UserAccount& account);
    static bool PetAchivementReadytoCollect(const UserAccount& account);
};
