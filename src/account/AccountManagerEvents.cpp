/*
 * Sends the requests for login rewards, world events and achievements. Each method awaits a single
 * request and hands the reply on with a title for failures. Apart from the daily refresh, which
 * returns a bool, they return optional loot, so callers must check that it is present before
 * reading the list. No method here raises an event or edits account data itself.
 */
#include "account/ServerAction.h"
#include "model/net/AchievementRequests.h"
#include "model/net/EventRequests.h"
#include "net/HttpManager.h"

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimLoginReward(const ScheduledEventData* eventData,
                                                                            double dateToClaim) {
    // The coroutine stores only the eventData pointer, so the event must stay alive while the
    // request uses it. The date is passed on without any conversion or range check.
    co_return FinishWithLoot(co_await _networkManager->ClaimLoginReward(eventData, dateToClaim), {"Login Reward Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::ContributeWorldEvent(const ScheduledEventData* eventData) {
    co_return FinishWithLoot(co_await _networkManager->ContributeWorldEvent(eventData), {"Contribution Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimContributeEventRewards(const ScheduledEventData* eventData) {
    co_return FinishWithLoot(co_await _networkManager->ClaimContributeEventRewards(eventData), {"Claim Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::PurchaseMainTrackAchievement(const ScheduledEventData* eventData) {
    // Shares its "Claim Error" title with ClaimContributeEventRewards, so the title alone does not
    // tell which of the two failed.
    co_return FinishWithLoot(co_await _networkManager->PurchaseMainTrackAchievement(eventData), {"Claim Error"});
}

Task<bool> AccountManager::RefreshDailyAchievements(bool forceReset) {
    co_return Finish(co_await _networkManager->RefreshDailyAchievements(forceReset), {"Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::CollectAchievement(std::string achievementId, bool collectPremium) {
    co_return FinishWithLoot(co_await _networkManager->AchievementCollect(achievementId, collectPremium),
                             {"Achievement Collect Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::CollectAllAchievements(bool collectPremium,
                                                                                  std::string eventToCollect) {
    // Collecting one or all uses separate requests but the same failure title. collectPremium is
    // forwarded in both, so entitlement is not tested here.
    co_return FinishWithLoot(co_await _networkManager->AchievementCollectAll(collectPremium, eventToCollect),
                             {"Achievement Collect Error"});
}
