#pragma once
#include "model/events/ScheduledEventData.h"
#include "model/time/DateTime.h"

struct AccountBattleProgress;
struct UserAccount;
struct UserEvent;

/// When events run, and what they still hold for the player. Times that are numbers are in seconds since 1970.
struct ScheduledEventUtility {
    static Shared<UserEvent> GetActiveEvent(const ScheduledEventData* scheduledEvent, const UserAccount& account);
    static Shared<UserEvent> GetActiveEventByLabel(const UserAccount& account, ScheduledEventLabel label);
    static std::vector<ScheduledEventData*> GetEventDataForBattle(const BattleData* battleData);
    /// The one that offers the battle and runs for the player, or nothing.
    static ScheduledEventData* GetActiveEventForBattle(const UserAccount& account, const BattleData* battleData);

    static DateTime GetLastStartTime(const ScheduledEventData* scheduledEvent, const UserAccount& account);
    static DateTime GetNextStartTime(const ScheduledEventData* scheduledEvent, const UserAccount& account);
    static double EventEndTime(const ScheduledEventData* scheduledEvent, const UserAccount& account);
    static bool IsEventTimeActive(const ScheduledEventData* scheduledEvent, const UserAccount& account);
    static bool CanBeActive(const ScheduledEventData* scheduledEvent, const UserAccount& account);
    static bool ShouldEventBeEnded(const ScheduledEventData* scheduledEvent, const UserAccount& account);

    // A day of a login calendar is named by its first second; days count from 0.
    static int LoginEventIndexForDate(const ScheduledEventData* eventData, double dateToCheck);
    static int LoginEventRewardIndex(const ScheduledEventData* eventData, const UserAccount& account, double dateToCheck);
    static bool CanClaimLoginReward(const ScheduledEventData* eventData, const UserAccount& account, double dateToCheck);
    static int TotalLoginRewardsToClaim(const ScheduledEventData* eventData, const UserAccount& account, double dateToCheck);

    static bool IsEventBattleLocked(const UserAccount& account, const BattleData* battleData,
                                    const ScheduledEventData* eventData);
    /// `battleProgress`: its stars.
    static bool IsEventBattleComplete(const UserAccount& account, const BattleData* battleData,
                                      const ScheduledEventData* eventData, int* battleProgress = nullptr);
    static BattleData* GetHighestAvailableBattle(const UserAccount& account, const ScheduledEventData* eventData);
    static bool IsEventAchievementUnlocked(const UserAccount& account, const ScheduledEventData* eventData,
                                           const AchievementData* achievement);

    static int ContributionAmountOwned(const UserAccount& account, const ScheduledEventData* eventData);
    /// How many levels are reached and not yet collected; `lootToClaim` has nothing for those without loot.
    static int ContributionRewardsToClaim(const UserAccount& account, const ScheduledEventData* eventData,
                                          std::vector<LootBoxData*>& lootToClaim);

    /// The step of the battle pass that the player is at; `achievementIndex` is -1 without one.
    static AchievementData* GetCurrentMainTrackAchievement(const ScheduledEventData* eventData, const UserAccount& userAccount,
                                                           int* achievementIndex = nullptr);
    static std::optional<CostData> GetCostForNextMainTrackPurchase(const ScheduledEventData* eventData,
                                                                   const UserAccount& userAccount);
    static double GetLastRepeatableAchievementRefreshTime(double initialStartDate, double referenceDate, int cadenceInHours);
    /// The last one and `cadenceInHours` seconds: whoever shows it adds the day.
    static double GetNextRepeatableAchievementRefreshTime(double initialStartDate, double referenceDate, int cadenceInHours);
};
