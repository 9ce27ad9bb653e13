#include "account/AccountManager.h"
#include "engine/base/MemberName.h"
#include "model/achievements/AchievementData.h"
#include "model/data/StaticDataManager.h"
#include "model/events/ScheduledEventData.h"
#include "model/net/AchievementRequests.h"
#include "model/net/EventRequests.h"
#include "net/HttpManager.h"
#include "services/ServiceLocator.h"

template <class Request> static Request About(const ScheduledEventData* event) {
    Request request;
    request.EventId = event->_guid;
    return request;
}

Task<HttpResponse<LoginRewardResponse>> HttpManager::ClaimLoginReward(const ScheduledEventData* eventData, double dateToClaim) {
    auto request = About<LoginRewardRequest>(eventData);
    request.CustomLoginDate = dateToClaim;
    return Ask(CLAIM_LOGIN_REWARD, std::move(request), {{"EventId", eventData->_guid}}, {eventData->_guid});
}

Task<HttpResponse<ContributeWorldEventResponse>> HttpManager::ContributeWorldEvent(const ScheduledEventData* eventData) {
    int amount = ServiceLocator::Get<AccountManager>()->GetCurrencyAmount(eventData->_contributionCurrency);
    return Ask(CONTRIBUTE_WORLD_EVENT, About<ContributeWorldEventRequest>(eventData),
               {{"EventId", eventData->_guid}, {"ContributionAmount", NumberText(amount)}});
}

Task<HttpResponse<ClaimContributionEventRewardsResponse>> HttpManager::ClaimContributeEventRewards(
    const ScheduledEventData* eventData) {
    return Ask(CLAIM_CONTRIBUTE_EVENT_REWARDS, About<ClaimContributionEventRewardsRequest>(eventData),
               {{"EventId", eventData->_guid}});
}

Task<HttpResponse<PurchaseMainTrackAchievementResponse>> HttpManager::PurchaseMainTrackAchievement(
    const ScheduledEventData* eventData) {
    return Ask(PURCHASE_MAIN_TRACK_ACHIEVEMENT, About<PurchaseMainTrackAchievementRequest>(eventData),
               {{"EventId", eventData->_guid}});
}

Task<HttpResponse<UserAccount>> HttpManager::RefreshDailyAchievements(bool forceReset) {
    RefreshDailyAchievementsRequest request;
    request.DebugForceRefresh = forceReset;
    return Ask(ToldIf(forceReset, REFRESH_DAILY_ACHIEVEMENTS), std::move(request));
}

Task<HttpResponse<CollectAchievementResponse>> HttpManager::AchievementCollect(std::string achievementId, bool collectPremium) {
    CollectAchievementRequest request;
    request.AchievementId = achievementId;
    request.CollectPremium = collectPremium;
    auto* achievement =
        achievementId.empty() ? nullptr : ServiceLocator::Get<StaticDataManager>()->Get<AchievementData>(achievementId);
    return Ask(COLLECT_ACHIEVEMENT, std::move(request), {{"AchievementId", achievementId}},
               {achievementId, achievement ? MemberName(achievement->_category) : ""});
}

Task<HttpResponse<CollectAllAchievementsResponse>> HttpManager::AchievementCollectAll(bool collectPremium,
                                                                                      std::string eventToCollect) {
    CollectAllAchievementsRequest request;
    request.IncludePremium = collectPremium;
    request.EventToCollect = std::move(eventToCollect);
    return Ask(COLLECT_ALL_ACHIEVEMENTS, std::move(request));
}
