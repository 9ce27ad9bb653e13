/*
 * Answers questions about achievements from the static data and the player's account: targets and
 * progress, whether one can be reached or is ready, which main quest is active, and which of a
 * group or battle pass to show. The static records give goals and order, the account gives
 * progress and state, and the two are joined by guid. Most of it only reads;
 * GetSortedListofBattlePassAchievementData may add a currency entry to the account.
 */
#include "meta/rules/AchievementUtility.h"
#include "battle/rules/BattleUtility.h"
#include "battle_setup/rules/LeaderboardData.h"
#include "battle_setup/rules/PvPGlobalsData.h"
#include "meta/rules/CampaignUtility.h"
#include "meta/rules/MainQuestGlobalsData.h"
#include "meta/rules/ScheduledEventData.h"
#include "model/AchievementInfo.h"
#include "model/CommonServiceProvider.h"
#include "model/FeatureUnlockData.h"
#include "model/LootUtility.h"
#include "model/StaticDataManager.h"
#include "model/UserAccount.h"
#include "model/UserInventory.h"

static const StaticDataManager& Records() { return *CommonServiceProvider::Get<StaticDataManager>(); }

static AchievementState StateOf(const UserAccount& account, const std::string& achievementId) {
    // An achievement the account has no record of counts as in progress, so one never touched is
    // simply unclaimed.
    const Achievement* achievement = account.AchievementInfo->Achievements.Find(achievementId);
    return achievement ? achievement->State : AchievementState::InProgress;
}

static bool IsClaimed(const UserAccount& account, const AchievementData* achievement) {
    return StateOf(account, achievement->_guid) == AchievementState::Claimed;
}

static bool Holds(const AchievementDataList& achievements, const AchievementData* achievement) {
    // Compares guids, so the references need not be resolved. The achievement is read unchecked,
    // so callers test it for null first.
    return std::ranges::any_of(achievements.list, [&](auto& reference) { return reference._guid == achievement->_guid; });
}

// Each calculation type keeps its target in its own field of the goal, so a new type needs a case
// here as well as its field.
static int TargetOf(const UserAccount& account, const AchievementGoal& goal) {
    using enum AchievementCalculationType;
    switch (goal._calculationType) {
    // A target of 0 adds nothing to the sum, and AchievementReady does not accept a total target
    // of 0 as reached by progress.
    case None:
        return 0;
    case WorldStarsAchieved:
        return goal._worldStarAmount;
    case DailyDungeonAttempts:
    case CloneTowerBattleAttempts:
    case WeaponDungeonAttempts:
    case CampaignDungeonsCompleted:
    case RaidsCompleted:
    case AttemptBattle:
    case WinBattle:
    case ChallengeAttempts:
        return goal._battleAmount;
    case RotatingStoreItemsPurchased:
    case ShardShopPurchases:
    case RecruitShopPurchases:
        return goal._purchaseAmount;
    case EquipmentCrafted:
    case CraftOrNeedOrGreedEquipment:
        return goal._equipmentAmount;
    case AllAchievementsCompleted:
        // Counts only what this account can achieve now: of 10 listed with 2 behind a locked
        // feature the target is 8, and it rises when the feature opens. CanBeAchieved does not ask
        // for targets, so this doesn't recurse.
        return int(std::ranges::count_if(goal._achievementList.list, [&](const AchievementData* achievement) {
            return AchievementUtility::CanBeAchieved(account, achievement);
        }));
    case ExpeditionStarted:
    case ExpeditionCollected:
        return goal._expeditionAmount;
    case EarnedTotalCurrency:
    case SpendCurrency:
        return goal._currencyAmount;
    // The target is how many characters must get there, not the tier, level or power they must
    // reach.
    case EquipmentTierReached:
    case TotalCharacters:
    case CharacterTierReached:
    case CharacterLevelReached:
    case CharacterPowerReached:
        return goal._characterCount;
    case DefeatEnemies:
        return goal._unitAmount;
    case UseAbility:
        return goal._abilityAmount;
    case DealDamageAmount:
    case HealAmount:
    case ReceiveDamageAmount:
        return goal._hpAmount;
    case TrainingXPSpent:
        return goal._traniningXPSpent;
    case RefreshEnergy:
        return goal._energyRefreshAmount;
    case CloneTowerFloorReached:
        return goal._cloneTowerFloor;
    case EarnLoyaltyHearts:
        return goal._totalLoyaltyHearts;
    case UpgradeAbility:
        return goal._abilityUpgradeAmount;
    case ExpeditionSlotUpgraded:
    case ExpeditionSlotsUnlocked:
        return goal._totalExpeditionSlots;
    case DailyDungeonFloorReached:
        return goal._dailyDungeonFloorReached;
    case DailyDungeonTotalFloorsCompleted:
        return goal._dailyDungeonTotalFloorsCompleted;
    case DailyDungeonBuffsSelected:
        return goal._dailyDungeonBuffsSelected;
    case DailyDungeonSkipAheadUsed:
        return goal._dailyDungeonSkipAheadUsed;
    case LeaderboardClaims:
        return goal._totalClaims;
    case LeaderboardPrizeTierAchieved:
        // Turns a tier index into a number that grows as the index falls: with 5 tiers, index 0
        // needs 5 and index 4 needs 1. Without a leaderboard it is 0.
        return goal._leaderboard ? int(goal._leaderboard->_prizeTiers.size()) - goal._prizeTierIndex : 0;
    case SpendEnergy:
        return goal._energyAmount;
    case BlitzCloneTower:
        return goal._cloneTowerBlitzAttempts;
    case LoginOncePerDay:
        return goal._loginAmount;
    case SkinUnlocked:
        return goal._skinAmount;
    case CharacterTierUp:
        return goal._tierUpCount;
    case FuseMod:
        return goal._fuseAmount;
    case WinAllianceRaid:
        return goal._allianceRaidAmount;
    // These happen once or not at all, so the data needs no amount for them.
    case JoinAlliance:
    case ChangeProfilePicture:
    case ChangeTitle:
        return 1;
    case ClientAction:
        return goal._clientActionAmount;
    case EnhanceMod:
        return goal._enhanceAmount;
    }
    // The switch has no default, so a compiler that checks enum switches can point out a type left
    // out; at run time such a type ends here.
    throw std::logic_error(std::to_string(int(goal._calculationType)) + " not handled!");
}

int AchievementUtility::GetGoalTarget(const UserAccount& account, const AchievementData* achievementData, int goalIndex,
                                      int* goalProgress) {
    // Set before any return, because AchievementReady passes an uninitialised int and adds it up
    // whatever the index.
    if (goalProgress)
        *goalProgress = 0;
    if (goalIndex < 0 || size_t(goalIndex) >= achievementData->_goals.size())
        return 0;
    const Achievement* achievement = account.AchievementInfo->Achievements.Find(achievementData->_guid);
    // The stored progress can be shorter than the list of goals; a goal beyond its end keeps
    // progress 0.
    if (goalProgress && achievement && size_t(goalIndex) < achievement->Progress.size())
        *goalProgress = achievement->Progress[goalIndex];
    return TargetOf(account, achievementData->_goals[goalIndex]);
}

// True as soon as one goal names an arena battle, either by guid or by battle type. CanBeAchieved
// uses it to hold such achievements back until the arena is open.
static bool CountsPvPBattle(const AchievementData* achievement) {
    const PvPGlobalsData* globals = nullptr;
    for (const AchievementGoal& goal : achievement->_goals) {
        // A goal that limits neither battles nor type can be met elsewhere, so it doesn't tie the
        // achievement to the arena.
        if (goal._validBattles.list.empty() && goal._validBattleType == BattleType::NoneSpecified)
            continue;
        if (!globals)
            globals = Records().Get<PvPGlobalsData>();
        for (const BattleDataReference& battle : globals->_pvpBattles.list) {
            if (std::ranges::any_of(goal._validBattles.list, [&](auto& valid) { return valid._guid == battle._guid; }))
                return true;
            if (goal._validBattleType != BattleType::NoneSpecified &&
                goal._validBattleType == BattleUtility::GetBattleType(battle))
                return true;
        }
    }
    return false;
}

/// One open campaign is enough, if any are asked for.
static bool HasValidCampaign(const UserAccount& account, const AchievementData* achievement) {
    // Set only by real entries that are locked. Two locked campaigns give false; an empty list, or
    // one with nothing but null entries, gives true.
    bool any = false;
    for (const AchievementGoal& goal : achievement->_goals)
        for (const CampaignData* campaign : goal._validCampaigns.list) {
            if (campaign && CampaignUtility::IsCampaignUnlocked(account, campaign))
                return true;
            any = true;
        }
    return !any;
}

bool AchievementUtility::CanBeAchieved(const UserAccount& account, const AchievementData* achievement) {
    if (!achievement)
        return false;
    const auto* features = Records().Get<FeatureUnlockGlobalsData>();
    auto isUnlocked = [&](const FeatureUnlockDataReference& feature) { return account.FeatureUnlocks->Get(feature._guid); };
    // One goal behind a locked feature rules out the whole achievement, even if its other goals
    // are open. Types that fall to the default need no feature.
    for (const AchievementGoal& goal : achievement->_goals) {
        using enum AchievementCalculationType;
        switch (goal._calculationType) {
        case ExpeditionSlotUpgraded:
        case ExpeditionSlotsUnlocked:
        case ExpeditionCollected:
        case ExpeditionStarted:
            if (!isUnlocked(features->_expeditions))
                return false;
            break;
        case ChallengeAttempts:
            if (!isUnlocked(features->_challenges))
                return false;
            break;
        case CloneTowerFloorReached:
        case CloneTowerBattleAttempts:
            if (!isUnlocked(features->_cloneTower))
                return false;
            break;
        case WinAllianceRaid:
            if (!isUnlocked(features->_alliances))
                return false;
            break;
        default:
            break;
        }
    }
    // The arena's unlock is tested first, so the battles are searched only while it is still
    // closed.
    return HasValidCampaign(account, achievement) && (isUnlocked(features->_pvpArena) || !CountsPvPBattle(achievement));
}

Shared<Achievement> AchievementUtility::GetAchievement(const UserAccount& account, const AchievementData* achievementData) {
    const AchievementInfo& info = *account.AchievementInfo;
    // Shares ownership of the whole AchievementInfo while pointing at one record in it, so the
    // record lives as long as the result does.
    if (const Achievement* achievement = info.Achievements.Find(achievementData->_guid))
        return {account.AchievementInfo, achievement};
    // A stand-alone record with one zero per goal, so callers can index Progress by goal. It is
    // not added to the account.
    auto fresh = std::make_shared<Achievement>();
    fresh->AchievementId = achievementData->_guid;
    fresh->Progress.resize(achievementData->_goals.size());
    return fresh;
}

bool AchievementUtility::AchievementReady(const UserAccount& account, const AchievementData* achievementData, int* totalProgress,
                                          int* totalTarget) {
    // Summed in 64 bits, since two goals of 2,000,000,000 already exceed an int. The comparison at
    // the end uses these sums, not the narrowed results.
    int64_t progress = 0, target = 0;
    for (size_t i = 0; achievementData && i < achievementData->_goals.size(); i++) {
        int goalProgress;
        target += GetGoalTarget(account, achievementData, int(i), &goalProgress);
        progress += goalProgress;
    }
    if (totalProgress)
        *totalProgress = ToInt(double(progress));
    if (totalTarget)
        *totalTarget = ToInt(double(target));
    // Comes after the outputs are written, so null data still reports 0 of 0.
    if (!achievementData)
        return false;
    // Either the stored state says so or the summed progress covers the summed target. Without the
    // test for a target above 0, an achievement with no goals would be ready at 0 of 0.
    return StateOf(account, achievementData->_guid) == AchievementState::ReadyToCollect || (progress >= target && target > 0);
}

const QuestLineData* AchievementUtility::GetActiveMainQuestLine(const UserAccount& account, AchievementData** nextMQAchievement) {
    if (nextMQAchievement)
        *nextMQAchievement = nullptr;
    // Lines and their achievements are taken in data order and the first unclaimed one wins. One
    // that is finished but not yet collected therefore still holds its line active.
    for (const QuestLineData& line : Records().Get<MainQuestGlobalsData>()->_mainQuestLines)
        for (AchievementData* achievement : line._achievements.list)
            if (achievement && !IsClaimed(account, achievement)) {
                if (nextMQAchievement)
                    *nextMQAchievement = achievement;
                return &line;
            }
    return nullptr;
}

AchievementData* AchievementUtility::GetActiveMainQuestAchievement(const UserAccount& account) {
    // Left uninitialised because GetActiveMainQuestLine sets it to null before it searches.
    AchievementData* next;
    GetActiveMainQuestLine(account, &next);
    return next;
}

int AchievementUtility::GetActiveMainQuestLineChapter(const UserAccount& account) {
    const QuestLineData* line = GetActiveMainQuestLine(account);
    // The line points into the _mainQuestLines array, so subtracting its start gives its index:
    // the third line is 2, shown as chapter 3. With all claimed it is 0. Returning a copy of the
    // line instead would break this.
    return line ? int(line - Records().Get<MainQuestGlobalsData>()->_mainQuestLines.data()) + 1 : 0;
}

bool AchievementUtility::IsInActiveMainQuestLine(const UserAccount& account, const AchievementData* data) {
    const QuestLineData* line = GetActiveMainQuestLine(account);
    return line && data && Holds(line->_achievements, data);
}

int AchievementUtility::GetAchievementDataToastPriority(const AchievementData* data) {
    switch (data->_category) {
    case AchievementCategory::MainQuest:
        return 0;
    case AchievementCategory::Daily:
        return 1;
    case AchievementCategory::DailyEvent:
        return 2;
    case AchievementCategory::Event:
        return 3;
    default:
        return 4;
    }
}

ScheduledEventData* AchievementUtility::GetEventForAchievement(const AchievementData* achievement) {
    std::vector<ScheduledEventData*> events;
    Records().Get(events);
    // The first event that lists the achievement wins. A null achievement matches none and so
    // gives null.
    auto found =
        std::ranges::find_if(events, [&](auto* event) { return achievement && Holds(event->_achievements, achievement); });
    return found != events.end() ? *found : nullptr;
}

bool AchievementUtility::ShouldDisplayAchievement(const AchievementData* achievementData, const UserAccount& account) {
    if (!achievementData)
        return false;
    const AchievementGroupData* group = achievementData->_achievementGroup;
    if (!group)
        return true;
    // Of a group only the current step is displayed; one without a group is always displayed.
    const AchievementData* current = GetCurrentDisplayAchievementForGroup(group, account);
    return current && current->_guid == achievementData->_guid;
}

AchievementData* AchievementUtility::GetCurrentDisplayAchievementForGroup(const AchievementGroupData* achievementGroup,
                                                                          const UserAccount& account, int* achievementIndex) {
    AchievementData* current = nullptr;
    int index = -1;
    // Each step found replaces the one before, and the walk stops at the first unclaimed. With all
    // claimed the last one stays on show; with none the result is null and index -1. The index
    // counts null entries too: claimed, null, open gives 2.
    for (size_t i = 0; achievementGroup && i < achievementGroup->_achievements.list.size(); i++)
        if (AchievementData* achievement = achievementGroup->_achievements.list[i]) {
            current = achievement;
            index = int(i);
            if (!IsClaimed(account, achievement))
                break;
        }
    if (achievementIndex)
        *achievementIndex = index;
    return current;
}

static AchievementData* FindMission(const ScheduledEventData* eventData, const std::string& guid) {
    // The loop runs to its end, so a guid listed twice gives the last entry. Null means the pool
    // doesn't have it, and the caller then leaves it out.
    AchievementData* mission = nullptr;
    for (const AchievementDataReference& reference : eventData->_repeatableAchievementsPool.list)
        if (reference._guid == guid)
            mission = reference;
    return mission;
}

std::vector<AchievementUtility::XPMissionBlob> AchievementUtility::GetSortedListofBattlePassAchievementData(
    const std::vector<std::string>& guidList, const ScheduledEventData* eventData, UserAccount& account) {
    const std::string& unlockCurrency = eventData->_battlePassUnlockCurrency._guid;
    // Adds a zero balance only where there is no entry, so an existing amount is kept. This write
    // is why the account is not const.
    if (!unlockCurrency.empty() && !account.Currencies->Items.Contains(unlockCurrency))
        account.Currencies.Edit().Items[unlockCurrency] = 0;
    bool hasPremium = account.Currencies->Items.Get(unlockCurrency) > 0;

    std::vector<XPMissionBlob> missions;
    // The position in guidList decides what is premium: with 3 at once, 0 to 2 are free and 3
    // onwards premium. Guids that aren't found still use up their position.
    for (size_t i = 0; i < guidList.size(); i++)
        if (AchievementData* mission = FindMission(eventData, guidList[i])) {
            // Only the first loot's amount serves as the reward for sorting, or 0 when there is no
            // loot.
            auto loot = LootUtility::AllPossibleLoot(mission->_loot, true, false);
            missions.push_back({mission, loot.empty() ? 0 : loot.front()._amount,
                                int(i) >= eventData->_repeatableAchievementsAtOnce, IsClaimed(account, mission)});
        }
    // False sorts before true, so collected missions go last, and premium ones behind the free
    // while the pass is locked. Within that, smaller rewards come first. A free 100 precedes a
    // premium 50 without the pass and follows it with the pass; ties keep the order of guidList.
    std::ranges::stable_sort(missions, {}, [&](const XPMissionBlob& mission) {
        return std::tuple(mission.IsCollected, !hasPremium && mission.IsPremium, mission.RewardAmount);
    });
    return missions;
}
