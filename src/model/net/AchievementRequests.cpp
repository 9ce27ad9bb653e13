/*
 * Lists the members of the achievement requests and responses for FIELDS, under the same JSON
 * namespace as the account ones.
 */
#include "model/net/AchievementRequests.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(RefreshDailyAchievementsRequest, AccountID, DebugForceRefresh)
FIELDS(CollectAchievementRequest, AccountID, AchievementId, CollectPremium)
FIELDS(CollectAchievementResponse, Loot, UserAccount)
FIELDS(CollectAllAchievementsRequest, AccountID, IncludePremium, EventToCollect)
FIELDS(CollectAllAchievementsResponse, Loot, UserAccount)
