#include "meta/events/EventQuests.h"
#include "model/achievements/AchievementData.h"
#include "model/events/ScheduledEventData.h"
#include "ui/goals/AchievementProgress.h"
#include <algorithm>

std::vector<const AchievementData*> WithoutFeatured(const AchievementDataList& quests, const ScheduledEventData& event) {
    std::vector<const AchievementData*> listed(quests.list.begin(), quests.list.end());
    std::erase_if(listed, [&](const AchievementData* quest) { return !quest || quest == event._featuredAchievement; });
    return listed;
}

static int RankOf(const AchievementData* quest) {
    const AchievementProgress progress(*quest);
    return progress.IsClaimed ? -1 : progress.IsReady ? 300 : int(progress.Share() * 100);
}

std::vector<const AchievementData*> InDisplayOrder(std::vector<const AchievementData*> quests) {
    std::ranges::stable_sort(quests, std::greater(), RankOf);
    return quests;
}
