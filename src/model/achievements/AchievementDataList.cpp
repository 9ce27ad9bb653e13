/*
 * Lists the field of AchievementDataList and copies its references out as pointers.
 */
#include "model/achievements/AchievementDataList.h"

FIELDS(AchievementDataList, list)

void AchievementDataList::List(std::vector<AchievementData*>& target) const { target.assign(list.begin(), list.end()); }
