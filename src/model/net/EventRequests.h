#pragma once
#include "model/account/UserAccount.h"
#include "model/loot/LootData.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"

struct LoginRewardRequest : BaseRequest {
    RECORD(LoginRewardRequest, BaseRequest)
    std::string AccountID;
    std::string EventId;
    double CustomLoginDate = 0;  // the day that is claimed
};
struct LoginRewardResponse {
    RECORD(LoginRewardResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct ContributeWorldEventRequest : BaseRequest {
    RECORD(ContributeWorldEventRequest, BaseRequest)
    std::string AccountID;
    std::string EventId;
};
struct ContributeWorldEventResponse {
    RECORD(ContributeWorldEventResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct ClaimContributionEventRewardsRequest : BaseRequest {
    RECORD(ClaimContributionEventRewardsRequest, BaseRequest)
    std::string AccountID;
    std::string EventId;
};
struct ClaimContributionEventRewardsResponse {
    RECORD(ClaimContributionEventRewardsResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct PurchaseMainTrackAchievementRequest : BaseRequest {
    RECORD(PurchaseMainTrackAchievementRequest, BaseRequest)
    std::string AccountID;
    std::string EventId;
};
struct PurchaseMainTrackAchievementResponse {
    RECORD(PurchaseMainTrackAchievementResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

inline constexpr Endpoint<LoginRewardRequest, LoginRewardResponse> CLAIM_LOGIN_REWARD{
    {"api/event/claimloginreward", "ClaimLoginReward", Retry::Offered, RewardSource::EventLoginCalendar}};
inline constexpr Endpoint<ContributeWorldEventRequest, ContributeWorldEventResponse> CONTRIBUTE_WORLD_EVENT{
    {"api/event/contributeworldevent", "ContributeWorldEvent"}};
inline constexpr Endpoint<ClaimContributionEventRewardsRequest, ClaimContributionEventRewardsResponse>
    CLAIM_CONTRIBUTE_EVENT_REWARDS{{"api/event/claimcontributeeventrewards", "ClaimContributionEventRewards"}};
inline constexpr Endpoint<PurchaseMainTrackAchievementRequest, PurchaseMainTrackAchievementResponse>
    PURCHASE_MAIN_TRACK_ACHIEVEMENT{{"api/event/purchasemaintrackachievement", "PurchaseMainTrackAchievement"}};
