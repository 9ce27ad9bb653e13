/*
 * Describes the calls that refresh the daily achievements and collect rewards, one at a time or
 * all at once. Both ways to collect answer with the loot and the account, so a caller can show the
 * one and take over the other. A refresh has no loot to report and answers with the account alone.
 */
#pragma once
#include "model/account/UserAccount.h"
#include "model/loot/LootData.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"

struct RefreshDailyAchievementsRequest : BaseRequest {
    RECORD(RefreshDailyAchievementsRequest, BaseRequest)
    std::string AccountID;
    bool DebugForceRefresh = false;
};

struct CollectAchievementRequest : BaseRequest {
    RECORD(CollectAchievementRequest, BaseRequest)
    std::string AccountID;
    std::string AchievementId;
    // Premium rewards must be asked for: both this and IncludePremium start as false.
    bool CollectPremium = false;
};
struct CollectAchievementResponse {
    RECORD(CollectAchievementResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct CollectAllAchievementsRequest : BaseRequest {
    RECORD(CollectAllAchievementsRequest, BaseRequest)
    std::string AccountID;
    bool IncludePremium = false;
    std::string EventToCollect;  // none: the dailies
};
struct CollectAllAchievementsResponse {
    RECORD(CollectAllAchievementsResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

inline constexpr Endpoint<RefreshDailyAchievementsRequest, UserAccount> REFRESH_DAILY_ACHIEVEMENTS{
    {"api/achievement/refreshdailyachievements", "RefreshDailyAchievements"}};
// The reward source sits in the fourth place, so the retry mode has to be written out before it.
inline constexpr Endpoint<CollectAchievementRequest, CollectAchievementResponse> COLLECT_ACHIEVEMENT{
    {"api/achievement/collectachievement", "AchievementCollect", Retry::Offered, RewardSource::Achievement}};
inline constexpr Endpoint<CollectAllAchievementsRequest, CollectAllAchievementsResponse> COLLECT_ALL_ACHIEVEMENTS{
    {"api/achievement/collectallachievements", "AchievementCollectAll", Retry::Offered, RewardSource::Achievement}};
