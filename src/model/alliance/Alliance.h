#pragma once
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserInfo.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/ApiGroup.h"
#include "model/alliance/EmblemStorage.h"

ENUM_IN("Common.Alliance", AllianceRole, Leader, Officer, Member, PendingRequest)

struct AllianceSettings {
    RECORD(AllianceSettings)
    std::string Motto;
    Shared<EmblemStorage> Emblem;
    bool ScheduleRaidWithWaitTime = true;
};

struct AllianceInventoryItem {
    RECORD(AllianceInventoryItem)
    int Amount = 0;
    StringIntDictionary MemberContributions;  // by account id, since the last reset
    double LastReset = 0;
};
DICTIONARY(StringAllianceInventoryItemDictionary, std::string, AllianceInventoryItem)

/// What the alliance has, by currency.
struct AllianceInventory {
    RECORD(AllianceInventory)
    StringAllianceInventoryItemDictionary Items;
    StringIntDictionary MemberContributions;
    double LastReset = 0;
};

struct AllianceProgression {
    RECORD(AllianceProgression)
    int CurrentLevel = 1;
    int XPProgress = 0;                               // inside the current level
    StringIntDictionary AllianceRaidSimmingProgress;  // wins, by AllianceRaidData
};

/// An altar in the alliance's hall.
struct AllianceStatue {
    RECORD(AllianceStatue)
    std::string GUID;
    int Index = 0;
    int Level = 0;
    int XPProgress = 0;
    std::string StatueId;  // of its AllianceStatueData; none while nothing is built
};

struct AllianceStatueInfo {
    RECORD(AllianceStatueInfo)
    std::vector<AllianceStatue> Statues;
    int CurrentMaxStatueCount = 1;
    int MaxUpgradeLevel = 1;
    StringIntDictionary DailyMemberStatueContributions;  // by account id
    double LastDailyMemberStatueCountributionReset = 0;
};

/// A guild of players.
struct Alliance {
    RECORD(Alliance)
    std::string Id;
    std::string LockId;
    std::string Name;
    int MemberCount = 0;
    bool IsFull = false;
    double LastLeaderLoginTime = 0;
    double LastMemberLoginTime = 0;
    Shared<::ApiGroup> ApiGroup;
    AllianceSettings Settings;
    AllianceInventory Currencies;
    Section<AllianceRaid> RaidInfo = nullptr;
    Section<AllianceRaid> LastRaidInfo = nullptr;
    std::vector<Shared<AllianceRaid>> RecentCompletedRaidHistory;
    StringAllianceRaidSummaryDictionary RaidHistory;  // by AllianceRaidData
    ::AllianceProgression AllianceProgression;
    ::AllianceStatueInfo AllianceStatueInfo;
};

struct AllianceMemberInfo {
    RECORD(AllianceMemberInfo)
    std::string Id;  // of the account
    ::UserInfo UserInfo;
    ::AccountProgressInfo AccountProgressInfo;
    UserAllianceInfo AllianceInfo;
    GroupUserListGroupUser GroupUserInfo;
    double PowerRating = 0;
};

/// What the server tells of the player's alliance. In replies, what didn't change is none.
struct AllianceInfo {
    RECORD(AllianceInfo)
    Section<::Alliance> Alliance = nullptr;
    Section<std::vector<Shared<AllianceMemberInfo>>> AllianceMembers;

    static AllianceInfo GetNullEmpty();
};
