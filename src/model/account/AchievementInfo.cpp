/*
 * Lists the fields of a single achievement and of the collection.
 */
#include "model/account/AchievementInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(Achievement, AchievementId, Progress, State, PremiumClaimed)
FIELDS(AchievementInfo, Achievements, LastDailyRefresh)
