#pragma once
#include "engine/base/Fields.h"

struct Achievement;
struct AchievementData;
struct AchievementGroupData;
struct QuestLineData;
struct ScheduledEventData;
struct UserAccount;
enum class AchievementState : int;

/// How far a player is with his achievements, and which are his to see and to claim.
struct AchievementUtility {
    /// A mission of the battle pass.
    struct XPMissionBlob {
        ::AchievementData* AchievementData = nullptr;
        int RewardAmount = 0;
        bool IsPremium = false;
        bool IsCollected = false;
    };

    static int GetGoalTarget(const UserAccount& account, const AchievementData* achievementData, int goalIndex,
                             int* goalProgress = nullptr);
    /// False while a goal needs a feature that the player hasn't unlocked.
    static bool CanBeAchieved(const UserAccount& account, const AchievementData* achievement);
    /// A fresh one if the account has none.
    static Shared<Achievement> GetAchievement(const UserAccount& account, const AchievementData* achievementData);
    /// In progress, if the account has none of this id.
    static AchievementState StateOf(const UserAccount& account, const std::string& achievementId);
    /// Also of one that is claimed: ask its state.
    static bool AchievementReady(const UserAccount& account, const AchievementData* achievementData, int* totalProgress = nullptr,
                                 int* totalTarget = nullptr);

    /// The first chapter of the main quest in which something isn't claimed; `nextMQAchievement` is that.
    static const QuestLineData* GetActiveMainQuestLine(const UserAccount& account, AchievementData** nextMQAchievement = nullptr);
    static AchievementData* GetActiveMainQuestAchievement(const UserAccount& account);
    /// From 1; 0 when all are done.
    static int GetActiveMainQuestLineChapter(const UserAccount& account);
    static bool IsInActiveMainQuestLine(const UserAccount& account, const AchievementData* data);
    /// What a chapter of the main quest gives may have to wait for those before it.
    static bool CanBeClaimedYet(const UserAccount& account, const AchievementData* data);

    /// The smaller, the more urgent.
    static int GetAchievementDataToastPriority(const AchievementData* data);
    static ScheduledEventData* GetEventForAchievement(const AchievementData* achievement);

    /// Of a group, only the step that the player is at.
    static bool ShouldDisplayAchievement(const AchievementData* achievementData, const UserAccount& account);
    static AchievementData* GetCurrentDisplayAchievementForGroup(const AchievementGroupData* achievementGroup,
                                                                 const UserAccount& account, int* achievementIndex = nullptr);

    static std::vector<XPMissionBlob> GetSortedListofBattlePassAchievementData(const std::vector<std::string>& guidList,
                                                                               const ScheduledEventData* eventData,
                                                                               const UserAccount& account);
};
