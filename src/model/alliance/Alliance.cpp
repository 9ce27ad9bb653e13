/*
 * Lists the fields of the alliance records under their JSON namespace, and makes the AllianceInfo
 * that carries nothing.
 */
#include "model/alliance/Alliance.h"

JSON_NAMESPACE("Common.Alliance")
FIELDS(AllianceSettings, Motto, Emblem, ScheduleRaidWithWaitTime)
FIELDS(AllianceInventoryItem, Amount, MemberContributions, LastReset)
FIELDS(AllianceInventory, Items, MemberContributions, LastReset)
FIELDS(AllianceProgression, CurrentLevel, XPProgress, AllianceRaidSimmingProgress)
FIELDS(AllianceStatue, GUID, Index, Level, XPProgress, StatueId)
FIELDS(AllianceStatueInfo, Statues, CurrentMaxStatueCount, MaxUpgradeLevel, DailyMemberStatueContributions,
       LastDailyMemberStatueCountributionReset)
FIELDS(Alliance, Id, LockId, Name, MemberCount, IsFull, LastLeaderLoginTime, LastMemberLoginTime, ApiGroup, Settings, Currencies,
       RaidInfo, LastRaidInfo, RecentCompletedRaidHistory, RaidHistory, AllianceProgression, AllianceStatueInfo)
FIELDS(AllianceMemberInfo, Id, UserInfo, AccountProgressInfo, AllianceInfo, GroupUserInfo, PowerRating)
FIELDS(AllianceInfo, Alliance, AllianceMembers)

AllianceInfo AllianceInfo::GetNullEmpty() {
    AllianceInfo info;
    // `Alliance` is null by its own initializer, but `AllianceMembers` has none and is cleared by
    // hand. Both sections are then none, which in a reply means unchanged rather than an empty
    // member list.
    info.AllianceMembers = nullptr;
    return info;
}
