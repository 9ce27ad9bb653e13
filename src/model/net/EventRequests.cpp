#include "model/net/EventRequests.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(LoginRewardRequest, AccountID, EventId, CustomLoginDate)
FIELDS(LoginRewardResponse, Loot, UserAccount)
FIELDS(ContributeWorldEventRequest, AccountID, EventId)
FIELDS(ContributeWorldEventResponse, Loot, UserAccount)
FIELDS(ClaimContributionEventRewardsRequest, AccountID, EventId)
FIELDS(ClaimContributionEventRewardsResponse, Loot, UserAccount)
FIELDS(PurchaseMainTrackAchievementRequest, AccountID, EventId)
FIELDS(PurchaseMainTrackAchievementResponse, Loot, UserAccount)
