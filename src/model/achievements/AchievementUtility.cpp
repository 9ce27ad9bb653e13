/*
 * Answers what the account's achievements stand at: targets, progress, whether they can be
 * reached, claimed or shown, and which main quest is next. Targets come from the content's goals,
 * while progress and state come from the account, matched by guid and by the goal's position. An
 * achievement that the account has no entry for counts as in progress with nothing done. The
 * account is only read here, never changed.
 */
#include "model/achievements/AchievementUtility.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootUtility.h"
#include "model/pvp/LeaderboardData.h"
#include "model/pvp/PvPGlobalsData.h"

// Picks the one field of the goal that holds its target, by the goal's type. Types that count the
// same kind of thing share a field, as all battle counts share _battleAmount. The switch has no
// default, so a compiler can warn when a new type has no case.
static int TargetOf(const UserAccount& account, const AchievementGoal& goal) {
    using enum AchievementCalculationType;
    switch (goal._calculationType) {
    case None: return 0;
    case WorldStarsAchieved: return goal._worldStarAmount;
    case DailyDungeonAttempts:
    case CloneTowerBattleAttempts:
    case WeaponDungeonAttempts:
    case CampaignDungeonsCompleted:
    case RaidsCompleted:
    case AttemptBattle:
    case WinBattle:
    case ChallengeAttempts: return goal._battleAmount;
    case RotatingStoreItemsPurchased:
    case ShardShopPurchases:
    case RecruitShopPurchases: return goal._purchaseAmount;
    case EquipmentCrafted:
    case CraftOrNeedOrGreedEquipment: return goal._equipmentAmount;
    case AllAchievementsCompleted:
        // Only achievements within the player's reach are asked for, so the target depends on the
        // account: of 5 listed, one that needs a locked feature leaves 4. It rises again when the
        // feature opens. Missing records don't count, as CanBeAchieved refuses null.
        return int(std::ranges::count_if(goal._achievementList.list, [&](const AchievementData* achievement) {
            return AchievementUtility::CanBeAchieved(account, achievement);
        }));
    case ExpeditionStarted:
    case ExpeditionCollected: return goal._expeditionAmount;
    case EarnedTotalCurrency:
    case SpendCurrency: return goal._currencyAmount;
    case EquipmentTierReached:
    case TotalCharacters:
    case CharacterTierReached:
    case CharacterLevelReached:
    case CharacterPowerReached: return goal._characterCount;
    case DefeatEnemies: return goal._unitAmount;
    case UseAbility: return goal._abilityAmount;
    case DealDamageAmount:
    case HealAmount:
    case ReceiveDamageAmount: return goal._hpAmount;
    case TrainingXPSpent: return goal._traniningXPSpent;
    case RefreshEnergy: return goal._energyRefreshAmount;
    case CloneTowerFloorReached: return goal._cloneTowerFloor;
    case EarnLoyaltyHearts: return goal._totalLoyaltyHearts;
    case UpgradeAbility: return goal._abilityUpgradeAmount;
    case ExpeditionSlotUpgraded:
    case ExpeditionSlotsUnlocked: return goal._totalExpeditionSlots;
    case DailyDungeonFloorReached: return goal._dailyDungeonFloorReached;
    case DailyDungeonTotalFloorsCompleted: return goal._dailyDungeonTotalFloorsCompleted;
    case DailyDungeonBuffsSelected: return goal._dailyDungeonBuffsSelected;
    case DailyDungeonSkipAheadUsed: return goal._dailyDungeonSkipAheadUsed;
    case LeaderboardClaims: return goal._totalClaims;
    case LeaderboardPrizeTierAchieved:
        // Turns the index, where 0 is the best, into a number that grows with the achievement: of
        // 5 tiers, index 0 gives 5 and index 3 gives 2. Without a leaderboard the target is 0.
        return goal._leaderboard ? int(goal._leaderboard->_prizeTiers.size()) - goal._prizeTierIndex : 0;
    case SpendEnergy: return goal._energyAmount;
    case BlitzCloneTower: return goal._cloneTowerBlitzAttempts;
    case LoginOncePerDay: return goal._loginAmount;
    case SkinUnlocked: return goal._skinAmount;
    case CharacterTierUp: return goal._tierUpCount;
    case FuseMod: return goal._fuseAmount;
    case WinAllianceRaid: return goal._allianceRaidAmount;
    case JoinAlliance:
    case ChangeProfilePicture:
    case ChangeTitle: return 1;
    case ClientAction: return goal._clientActionAmount;
    case EnhanceMod: return goal._enhanceAmount;
    }
    // Reached only by a value that isn't one of the enum's cases, such as a number cast from data.
    throw std::logic_error(std::to_string(int(goal._calculationType)) + " not handled!");
}

// Null if the account has no entry yet. The achievement itself must not be null, and the result
// points into the account, so it mustn't outlive it.
static const Achievement* FindOwn(const UserAccount& account, const AchievementData* achievement) {
    return account.AchievementInfo->Achievements.Find(achievement->_guid);
}

AchievementState AchievementUtility::StateOf(const UserAccount& account, const std::string& achievementId) {
    const Achievement* own = account.AchievementInfo->Achievements.Find(achievementId);
    return own ? own->State : AchievementState::InProgress;
}

static bool IsClaimed(const UserAccount& account, const AchievementData* achievement) {
    return AchievementUtility::StateOf(account, achievement->_guid) == AchievementState::Claimed;
}

// Progress may be shorter than the list of goals, or absent. With one stored number, goal 0 gives
// that number and goal 1 gives 0.
static int ProgressOf(const Achievement* own, size_t goalIndex) {
    return own && goalIndex < own->Progress.size() ? own->Progress[goalIndex] : 0;
}

// An index outside the goals gives 0 for both target and progress instead of failing. The
// achievement must not be null, while goalProgress may be.
int AchievementUtility::GetGoalTarget(const UserAccount& account, const AchievementData* achievementData, int goalIndex,
                                      int* goalProgress) {
    bool exists = goalIndex >= 0 && size_t(goalIndex) < achievementData->_goals.size();
    if (goalProgress)
        *goalProgress = exists ? ProgressOf(FindOwn(account, achievementData), goalIndex) : 0;
    return exists ? TargetOf(account, achievementData->_goals[goalIndex]) : 0;
}

// True once one goal names an arena battle, either directly or by its type. A goal that accepts
// any battle doesn't count, since it can be met outside the arena.
static bool CountsPvPBattle(const AchievementData* achievement) {
    const PvPGlobalsData* globals = nullptr;
    for (const AchievementGoal& goal : achievement->_goals) {
        if (goal._validBattles.list.empty() && goal._validBattleType == BattleType::NoneSpecified)
            continue;
        // Fetched when the first goal with a battle filter turns up, so achievements without one
        // skip the lookup.
        if (!globals)
            globals = Records().Get<PvPGlobalsData>();
        for (const BattleDataReference& battle : globals->_pvpBattles.list) {
            // Compared by guid, which works even if a reference has no record. The check by type
            // below needs the record and therefore tests the battle first.
            if (std::ranges::any_of(goal._validBattles.list, [&](auto& valid) { return valid._guid == battle._guid; }))
                return true;
            if (goal._validBattleType != BattleType::NoneSpecified && battle &&
                goal._validBattleType == BattleUtility::GetBattleType(battle))
                return true;
        }
    }
    return false;
}

/// One open campaign is enough, if any are asked for.
static bool HasValidCampaign(const UserAccount& account, const AchievementData* achievement) {
    bool any = false;
    for (const AchievementGoal& goal : achievement->_goals)
        for (const CampaignData* campaign : goal._validCampaigns.list) {
            if (campaign && CampaignUtility::IsCampaignUnlocked(account, campaign))
                return true;
            // Also set for a reference whose record is missing, so a list with nothing but missing
            // campaigns fails, while no list at all passes.
            any = true;
        }
    return !any;
}

/// The feature without which such a goal can't be reached, if there is one.
static const FeatureUnlockDataReference* FeatureFor(const AchievementGoal& goal, const FeatureUnlockGlobalsData& features) {
    using enum AchievementCalculationType;
    // The result points into the given globals and isn't a copy. Types under default need no
    // feature of their own; battles of the arena are handled apart in CanBeAchieved, because they
    // depend on the goal's filters and not on its type.
    switch (goal._calculationType) {
    case ExpeditionSlotUpgraded:
    case ExpeditionSlotsUnlocked:
    case ExpeditionCollected:
    case ExpeditionStarted: return &features._expeditions;
    case ChallengeAttempts: return &features._challenges;
    case CloneTowerFloorReached:
    case CloneTowerBattleAttempts: return &features._cloneTower;
    case WinAllianceRaid: return &features._alliances;
    default: return nullptr;
    }
}

// Says whether the player has access to what the goals need, not how far he is. One goal with a
// locked feature rules out the whole achievement, whereas for campaigns one open one among all
// goals suffices.
bool AchievementUtility::CanBeAchieved(const UserAccount& account, const AchievementData* achievement) {
    if (!achievement)
        return false;
    const auto* features = Records().Get<FeatureUnlockGlobalsData>();
    auto isUnlocked = [&](const FeatureUnlockDataReference& feature) { return account.FeatureUnlocks->Get(feature._guid); };
    for (const AchievementGoal& goal : achievement->_goals)
        if (auto* feature = FeatureFor(goal, *features); feature && !isUnlocked(*feature))
            return false;
    // The arena's feature is asked first, so the goals are searched for arena battles only while
    // it is locked.
    return HasValidCampaign(account, achievement) && (isUnlocked(features->_pvpArena) || !CountsPvPBattle(achievement));
}

// Gives callers an entry in either case, so they needn't handle an achievement that was never
// begun. The data must not be null.
Shared<Achievement> AchievementUtility::GetAchievement(const UserAccount& account, const AchievementData* achievementData) {
    // The pointer leads to the entry but shares ownership of the whole section, which therefore
    // stays alive as long as the result is held.
    if (const Achievement* own = FindOwn(account, achievementData))
        return {account.AchievementInfo, own};
    // A stand-alone entry with one 0 per goal. It isn't put into the account, so changes to it are
    // not kept there.
    auto fresh = std::make_shared<Achievement>();
    fresh->AchievementId = achievementData->_guid;
    fresh->Progress.resize(achievementData->_goals.size());
    return fresh;
}

// Ready if the account says so, or if the summed progress of all goals reaches their summed
// targets. With targets 10 and 5, progress of 10 and 4 makes 14 of 15 and isn't enough. Null data
// gives 0 of 0 and false, and either output may be left out.
bool AchievementUtility::AchievementReady(const UserAccount& account, const AchievementData* achievementData, int* totalProgress,
                                          int* totalTarget) {
    // Summed in 64 bits, so that several large int targets can't overflow on the way.
    int64_t progress = 0, target = 0;
    const Achievement* own = achievementData ? FindOwn(account, achievementData) : nullptr;
    for (size_t i = 0; achievementData && i < achievementData->_goals.size(); i++) {
        target += TargetOf(account, achievementData->_goals[i]);
        progress += ProgressOf(own, i);
    }
    if (totalProgress)
        *totalProgress = ToInt(double(progress));
    if (totalTarget)
        *totalTarget = ToInt(double(target));
    // Without target > 0, an achievement that has no goals would be ready at once, as 0 >= 0.
    return (own && own->State == AchievementState::ReadyToCollect) || (progress >= target && target > 0);
}

// The active line is the first, in the content's order, that still holds an unclaimed achievement.
// Missing records are skipped, so they can't hold up a line. Null means that all are claimed.
const QuestLineData* AchievementUtility::GetActiveMainQuestLine(const UserAccount& account, AchievementData** nextMQAchievement) {
    // Cleared before the search, as GetActiveMainQuestAchievement passes an uninitialised pointer
    // and relies on getting null when nothing is left.
    if (nextMQAchievement)
        *nextMQAchievement = nullptr;
    for (const QuestLineData& line : Records().Get<MainQuestGlobalsData>()->_mainQuestLines)
        for (AchievementData* achievement : line._achievements.list)
            if (achievement && !IsClaimed(account, achievement)) {
                if (nextMQAchievement)
                    *nextMQAchievement = achievement;
                // Points at the element in the content's own vector; GetActiveMainQuestLineChapter
                // subtracts pointers and would break with a copy.
                return &line;
            }
    return nullptr;
}

AchievementData* AchievementUtility::GetActiveMainQuestAchievement(const UserAccount& account) {
    AchievementData* next;
    GetActiveMainQuestLine(account, &next);
    return next;
}

// Counts from 1: the third line lies 2 past the start and gives 3. 0 means that no line is active.
int AchievementUtility::GetActiveMainQuestLineChapter(const UserAccount& account) {
    const QuestLineData* line = GetActiveMainQuestLine(account);
    return line ? int(line - Records().Get<MainQuestGlobalsData>()->_mainQuestLines.data()) + 1 : 0;
}

bool AchievementUtility::IsInActiveMainQuestLine(const UserAccount& account, const AchievementData* data) {
    const QuestLineData* line = GetActiveMainQuestLine(account);
    return line && data && Holds(line->_achievements.list, data);
}

// Decides by turn alone and leaves progress to AchievementReady. For a main quest, any achievement
// in the active line qualifies, not just the next one. The data must not be null.
bool AchievementUtility::CanBeClaimedYet(const UserAccount& account, const AchievementData* data) {
    return data->_category != AchievementCategory::MainQuest || data->_canClaimMainQuestAnyTime ||
           IsInActiveMainQuestLine(account, data);
}

// The numbers rise from 0 for main quests to 4 for the categories without a case, which a new
// category joins by default.
int AchievementUtility::GetAchievementDataToastPriority(const AchievementData* data) {
    switch (data->_category) {
    case AchievementCategory::MainQuest: return 0;
    case AchievementCategory::Daily: return 1;
    case AchievementCategory::DailyEvent: return 2;
    case AchievementCategory::Event: return 3;
    default: return 4;
    }
}

// The first event whose _achievements hold it; the pool of repeatable achievements isn't searched.
// Null in, null out.
ScheduledEventData* AchievementUtility::GetEventForAchievement(const AchievementData* achievement) {
    for (ScheduledEventData* event : AllRecords<ScheduledEventData>())
        if (achievement && Holds(event->_achievements.list, achievement))
            return event;
    return nullptr;
}

// Achievements outside a group are shown, and of a group only the current one. If a group has no
// record left to show, the answer is false.
bool AchievementUtility::ShouldDisplayAchievement(const AchievementData* achievementData, const UserAccount& account) {
    if (!achievementData)
        return false;
    const AchievementGroupData* group = achievementData->_achievementGroup;
    if (!group)
        return true;
    const AchievementData* current = GetCurrentDisplayAchievementForGroup(group, account);
    return current && current->_guid == achievementData->_guid;
}

// Finds the first unclaimed achievement, or the last one if all are claimed. With A claimed and B
// and C open, it gives B and index 1; with all three claimed, C and 2. The index counts missing
// records too, as it is a position in the group's list. A null or empty group gives null and -1.
AchievementData* AchievementUtility::GetCurrentDisplayAchievementForGroup(const AchievementGroupData* achievementGroup,
                                                                          const UserAccount& account, int* achievementIndex) {
    AchievementData* current = nullptr;
    int index = -1;
    for (size_t i = 0; achievementGroup && i < achievementGroup->_achievements.list.size(); i++)
        if (AchievementData* achievement = achievementGroup->_achievements.list[i]) {
            // Set before the claim is checked, which is what leaves the last achievement standing
            // when the loop runs out.
            current = achievement;
            index = int(i);
            if (!IsClaimed(account, achievement))
                break;
        }
    if (achievementIndex)
        *achievementIndex = index;
    return current;
}

// Null if the id isn't in the event's pool. If it is there twice, the later reference wins, since
// the loop doesn't stop at a match.
static AchievementData* FindMission(const ScheduledEventData* eventData, const std::string& guid) {
    AchievementData* mission = nullptr;
    for (const AchievementDataReference& reference : eventData->_repeatableAchievementsPool.list)
        if (reference._guid == guid)
            mission = reference;
    return mission;
}

// Builds the list of missions to show from their ids, then sorts it. Ids that the event's pool
// doesn't resolve are left out. The event must not be null.
std::vector<AchievementUtility::XPMissionBlob> AchievementUtility::GetSortedListofBattlePassAchievementData(
    const std::vector<std::string>& guidList, const ScheduledEventData* eventData, const UserAccount& account) {
    // Owning any of the unlocking currency counts as having the premium pass.
    bool hasPremium = account.Currencies->Items.Get(eventData->_battlePassUnlockCurrency._guid) > 0;

    std::vector<XPMissionBlob> missions;
    for (size_t i = 0; i < guidList.size(); i++)
        if (AchievementData* mission = FindMission(eventData, guidList[i])) {
            auto loot = LootUtility::AllPossibleLoot(mission->_loot, true, false);
            // The first possible loot stands for the reward, or 0 if there is none. Premium goes
            // by the position in guidList: with 3 at once, positions 0 to 2 are free and 3 onwards
            // are premium. Taking i and not the size of missions keeps this right when an id was
            // skipped.
            missions.push_back({mission, loot.empty() ? 0 : loot.front()._amount,
                                int(i) >= eventData->_repeatableAchievementsAtOnce, IsClaimed(account, mission)});
        }
    // False sorts before true, so open missions come before collected ones, then premium ones the
    // player can't use go behind, then smaller rewards lead. Without the pass, free 50, premium
    // 20, free 30 and a collected free 10 become 30, 50, 20, 10. The sort is stable, so equal
    // missions keep the order of guidList.
    std::ranges::stable_sort(missions, {}, [&](const XPMissionBlob& mission) {
        return std::tuple(mission.IsCollected, !hasPremium && mission.IsPremium, mission.RewardAmount);
    });
    return missions;
}
