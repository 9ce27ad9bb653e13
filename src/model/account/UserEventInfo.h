#pragma once
#include "model/account/AccountBattleProgress.h"
#include "model/account/RotatingStoreInfo.h"

struct WorldContributionInfo {
    RECORD(WorldContributionInfo)
    int TotalContributions = 0;
    int CurrentLevelContributions = 0;
    int CurrentTier = 0;
    int CurrentContributionLevel = 0;
};

/// What all players contribute to together.
struct WorldEvent {
    RECORD(WorldEvent)
    std::string LockId;
    std::string Id;
    std::string EventDataId;
    WorldContributionInfo ContributionInfo;
};

/// How far the player is in one scheduled event.
struct UserEvent : VirtualRecord {
    RECORD(UserEvent)
    std::string EventId;
    double StartDate = 0;
    StoreInventory RotatingEventStoreInventory;
    int EventRandomSeed = 0;  // for the order in which its shop is shown
    Shared<::WorldEvent> WorldEvent;
    int SpecialLootRolls = 0;
    std::vector<std::string> ActiveRepeatableAchievements;
    std::vector<std::string> RecentRepeatableAchievementsHistory;
    double LastActiveRepeatableAchievementRefresh = 0;
    double LastMainTrackPurchaseRefresh = 0;
    int MainTrackPurchasesSinceRefresh = 0;  // sets the price of the next one
};

struct ConsecutiveLoginUserEvent : UserEvent {
    RECORD(ConsecutiveLoginUserEvent, UserEvent)
    double LastLoginDate = 0;
    int LoginCount = 0;
    std::vector<int> LoginRewardsClaimed;  // 1 for each day whose reward is taken
};

struct BattleSequenceEvent : UserEvent {
    RECORD(BattleSequenceEvent, UserEvent)
    StringAccountBattleProgressDictionary EventBattleHistory;
};

struct WorldContributionUserEvent : UserEvent {
    RECORD(WorldContributionUserEvent, UserEvent)
    int TotalEventContribution = 0;
    int LastRewardCollectedTier = 0;
    int LastRewardCollectedIndex = 0;
};

struct UserEventInfo {
    RECORD(UserEventInfo)
    std::vector<Shared<UserEvent>> EventHistory;
    std::vector<Shared<UserEvent>> ActiveEvents;
};
