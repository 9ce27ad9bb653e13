/*
 * Lists the JSON fields of the event records, from the shared world event to the player's own
 * progress. The derived kinds of UserEvent name just what they add. Both lists of UserEventInfo
 * keep classes, because their elements may be such derived kinds.
 */
#include "model/account/UserEventInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(WorldContributionInfo, TotalContributions, CurrentLevelContributions, CurrentTier, CurrentContributionLevel)
FIELDS(WorldEvent, LockId, Id, EventDataId, ContributionInfo)
FIELDS(UserEvent, EventId, StartDate, RotatingEventStoreInventory, EventRandomSeed, WorldEvent, SpecialLootRolls,
       ActiveRepeatableAchievements, RecentRepeatableAchievementsHistory, LastActiveRepeatableAchievementRefresh,
       LastMainTrackPurchaseRefresh, MainTrackPurchasesSinceRefresh)
FIELDS(ConsecutiveLoginUserEvent, LastLoginDate, LoginCount, LoginRewardsClaimed)
FIELDS(BattleSequenceEvent, EventBattleHistory)
FIELDS(WorldContributionUserEvent, TotalEventContribution, LastRewardCollectedTier, LastRewardCollectedIndex)
FIELDS(UserEventInfo, EventHistory, ActiveEvents)
KEEPS_CLASSES_IN_JSON(UserEventInfo, EventHistory, ActiveEvents)
