/*
 * Builds the tavern book's lists and answers whether a reward waits in them. Candidates come from
 * AchievementCache by category, or from the groups that pets refer to, and AchievementUtility
 * judges each against the account. Nothing is stored here and the account is only read, so each
 * call works everything out afresh.
 */
#include "model/achievements/TavernBookUtility.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementCache.h"
#include "model/achievements/AchievementUtility.h"
#include "model/characters/PetData.h"
#include "model/data/Records.h"

static bool IsInBook(const AchievementData* achievement, const UserAccount& account) {
    return AchievementUtility::CanBeAchieved(account, achievement) &&
           AchievementUtility::ShouldDisplayAchievement(achievement, account);
}

static bool IsCollectable(const AchievementData* achievement, const UserAccount& account) {
    return AchievementUtility::StateOf(account, achievement->_guid) == AchievementState::ReadyToCollect;
}

std::vector<AchievementData*> TavernBookUtility::GetListOfAchievementsByCategory(AchievementCategory type,
                                                                                 const UserAccount& account) {
    std::vector<std::pair<float, AchievementData*>> byProgress;
    for (AchievementData* achievement : AchievementCache::GetAchievementsForCategory(type)) {
        if (!IsInBook(achievement, account))
            continue;
        int progress, target;
        AchievementUtility::AchievementReady(account, achievement, &progress, &target);
        bool isClaimed = AchievementUtility::StateOf(account, achievement->_guid) == AchievementState::Claimed;
        // The sort key is the share of the target reached: 3 of 4 gives 0.75. The casts matter, as
        // whole-number division would give 0. A target of 0 counts as no progress instead of
        // dividing by it, and -1 puts the claimed below even those not begun.
        byProgress.emplace_back(isClaimed ? -1 : target != 0 ? float(progress) / float(target) : 0, achievement);
    }
    // Only the key is compared, never the pointers, and equal keys keep the order of the cache, so
    // the list doesn't shuffle between calls.
    std::ranges::stable_sort(byProgress, std::greater(), &std::pair<float, AchievementData*>::first);
    std::vector<AchievementData*> achievements;
    for (auto& [progress, achievement] : byProgress)
        achievements.push_back(achievement);
    return achievements;
}

// Few are collectable, so that is asked first.

bool TavernBookUtility::AchievementCategoryReadytoCollect(AchievementCategory category, const UserAccount& account) {
    return std::ranges::any_of(AchievementCache::GetAchievementsForCategory(category), [&](const AchievementData* achievement) {
        return IsCollectable(achievement, account) && IsInBook(achievement, account);
    });
}

bool TavernBookUtility::GuildMemberAchievementReadytoCollect(const UserAccount& account) {
    auto isForFaction = [](const AchievementGoal& goal) { return bool(goal._requiredFaction); };
    return std::ranges::any_of(
        AchievementCache::GetAchievementsForCategory(AchievementCategory::Collection), [&](const auto* achievement) {
            // One goal with a required faction is enough, even if the achievement's other goals
            // have none.
            return IsCollectable(achievement, account) && std::ranges::any_of(achievement->_goals, isForFaction) &&
                   IsInBook(achievement, account);
        });
}

bool TavernBookUtility::PetAchivementReadytoCollect(const UserAccount& account) {
    // Goes through the pets' own groups instead of a category. A pet may have no group and a group
    // may hold empty entries, so both are tested before use. CanBeAchieved isn't asked here,
    // unlike in the other two checks.
    for (const PetData* pet : AllRecords<PetData>())
        if (pet->_achievementGroup)
            for (const AchievementData* achievement : pet->_achievementGroup->_achievements.list)
                if (achievement && IsCollectable(achievement, account) &&
                    AchievementUtility::ShouldDisplayAchievement(achievement, account))
                    return true;
    return false;
}
