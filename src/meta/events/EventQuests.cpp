#include "meta/events/EventQuests.h"
#include "ui/goals/AchievementProgress.h"
#include <algorithm>

static int RankOf(const AchievementData* quest) {
    const AchievementProgress progress(*quest);
    return progress.IsClaimed ? -1 : progress.IsReady ? 300 : int(progress.Share() * 100);
}

std::vector<const AchievementData*> InDisplayOrder(std::vector<const AchievementData*> quests) {
    std::ranges::stable_sort(quests, std::greater(), RankOf);
    return quests;
}
