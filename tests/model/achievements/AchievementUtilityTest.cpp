/*
 * Checks the rules for achievements: their targets, whether they can be reached, when they are
 * ready, and which of them the quest line, groups, battle pass and tavern book show. WORLD holds
 * the definitions, and the fixture's account holds progress and unlocked features, starting empty
 * for each test. Set and Unlock change that account, and their effects add up within a test unless
 * it is reset. WithGoals makes single achievements for cases that need no lasting record.
 */
#include "model/achievements/AchievementUtility.h"
#include "engine/base/Json.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementCache.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/achievements/TavernBookUtility.h"
#include "model/characters/PetData.h"
#include "model/costs/CurrencyData.h"
#include "model/events/ScheduledEventData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/pvp/LeaderboardData.h"
#include "model/pvp/PvPGlobalsData.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"GlobalsData": "globals"}, {"PvPGlobalsData": "arena", "_pvpBattles": ["duel"]}, {"BattleData": "duel"}, {"BattleData": "siege"},
    {"FeatureUnlockData": "trips"}, {"FeatureUnlockData": "duels"}, {"FeatureUnlockData": "trials"}, {"FeatureUnlockData": "tower"},
    {"FeatureUnlockData": "guilds"}, {"FeatureUnlockData": "gate"},
    {"FeatureUnlockGlobalsData": "features", "_expeditions": "trips", "_pvpArena": "duels", "_challenges": "trials",
     "_cloneTower": "tower", "_alliances": "guilds"},
    {"CampaignData": "gated", "_featureUnlock": "gate"}, {"CampaignData": "open"},
    {"LeaderboardData": "ladder", "_prizeTiers": [{}, {}, {}, {}, {}]}, {"FactionData": "orcs"},

    {"AchievementData": "trip", "_category": "Recruit", "_goals": [{"_calculationType": "ExpeditionStarted", "_expeditionAmount": 2}]},
    {"AchievementData": "win", "_category": "Campaign", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 4}]},
    {"AchievementData": "try", "_category": "Campaign", "_goals": [{"_calculationType": "AttemptBattle", "_battleAmount": 2},
                                                                 {"_calculationType": "WinBattle", "_battleAmount": 2}]},
    {"AchievementData": "none", "_category": "Campaign", "_goals": [{}]},
    {"AchievementData": "heal", "_category": "Campaign", "_goals": [{"_calculationType": "HealAmount", "_hpAmount": 100}]},
    {"AchievementData": "deal", "_category": "Campaign", "_goals": [{"_calculationType": "DealDamageAmount", "_hpAmount": 50}]},
    {"AchievementData": "orcs5", "_category": "Collection", "_goals": [{"_calculationType": "TotalCharacters", "_requiredFaction": "orcs"}]},
    {"AchievementData": "any5", "_category": "Collection", "_goals": [{"_calculationType": "TotalCharacters"}]},

    {"AchievementGroupData": "chain", "_achievements": ["step1", "step2", "step3"]}, {"AchievementGroupData": "empty"},
    {"AchievementData": "step1", "_achievementGroup": "chain"}, {"AchievementData": "step2", "_achievementGroup": "chain"},
    {"AchievementData": "step3", "_achievementGroup": "chain"}, {"PetData": "owl", "_achievementGroup": "chain"}, {"PetData": "cat"},

    {"MainQuestGlobalsData": "quest", "_mainQuestLines": [{"_achievements": ["q1", "q2"]}, {"_achievements": ["q3"]}]},
    {"AchievementData": "q1"}, {"AchievementData": "q2"}, {"AchievementData": "q3"},

    {"CurrencyData": "ticket"}, {"CurrencyData": "stars"},
    {"LootBoxData": "big", "_lootTables": [[{"_lootType": "Currency", "_data": "stars", "_amount": 90}]]},
    {"LootBoxData": "small", "_lootTables": [[{"_lootType": "Currency", "_data": "stars", "_amount": 10}]]},
    {"AchievementData": "m1", "_loot": "big"}, {"AchievementData": "m2", "_loot": "small"}, {"AchievementData": "m3", "_loot": "small"},
    {"AchievementData": "m4"},
    {"ScheduledEventData": "pass", "_battlePassUnlockCurrency": "ticket", "_repeatableAchievementsAtOnce": 2,
     "_repeatableAchievementsPool": ["m1", "m2", "m3", "m4"], "_achievements": ["win"]},
    {"ScheduledEventData": "later", "_achievements": ["win"]}
])";

struct AchievementUtilityTest : RulesTest {
    AchievementUtilityTest()
        : RulesTest(WORLD) {}
    AchievementData* A(const char* id) { return Get<AchievementData>(id); }
    // Creates the entry if there is none and replaces both state and progress otherwise. Leaving
    // out progress empties the list, it doesn't keep the old one.
    void Set(const char* id, AchievementState state, std::vector<int> progress = {}) {
        Achievement& achievement = account.AchievementInfo.Edit().Achievements[id];
        achievement.State = state;
        achievement.Progress = std::move(progress);
    }
    void Unlock(const char* feature) { account.FeatureUnlocks.Edit()[feature] = true; }
    // Each id is followed by a space, the last one too, so expected texts end in a space.
    std::string Ids(const std::vector<AchievementData*>& achievements) {
        std::string ids;
        for (const AchievementData* achievement : achievements)
            ids += achievement->_guid + " ";
        return ids;
    }

    UserAccount account;
};
using enum AchievementState;

// The text goes between the brackets of _goals, so it may hold no goal, one, or several with
// commas between them. The record belongs to the caller and is not added to the manager. The cast
// holds because the text names AchievementData as its class.
static std::unique_ptr<AchievementData> WithGoals(const std::string& goals) {
    auto records = ReadRecords("test", R"({"AchievementData": "made", "_goals": [)" + goals + "]}", StaticData::_classTable);
    return std::unique_ptr<AchievementData>(static_cast<AchievementData*>(records[0].release()));
}

TEST_F(AchievementUtilityTest, GoalsHaveTheirTargets) {
    Unlock("guilds");
    account.FeatureUnlocks.Edit()["tower"] = false;
    // A target is taken from the amount that fits the goal's type. Equipment of a tier counts
    // characters, 3 and not 9, while crafting counts pieces. A leaderboard goal has as many steps
    // as the ladder has prize tiers, 5, unless one tier is named, which makes it 1. A goal without
    // a type has target 0 whatever its amounts.
    for (auto [goal, target] : {
             std::pair(R"({"_calculationType": "LeaderboardPrizeTierAchieved", "_leaderboard": "ladder"})", 5),
             {R"({"_calculationType": "LeaderboardPrizeTierAchieved", "_leaderboard": "ladder", "_prizeTierIndex": 4})", 1},
             {R"({"_calculationType": "AllAchievementsCompleted", "_achievementList": ["win", "trip", "deal"]})", 2},
             {R"({"_calculationType": "CharacterTierReached", "_characterTier": 4})", 1},
             {R"({"_calculationType": "EquipmentTierReached", "_equipmentTier": 4, "_equipmentAmount": 9, "_characterCount": 3})",
              3},
             {R"({"_calculationType": "EquipmentCrafted", "_equipmentAmount": 9})", 9},
             {R"({"_calculationType": "ExpeditionSlotUpgraded", "_totalExpeditionSlots": 2, "_expeditionSlotLevel": 5})", 2},
             {R"({"_calculationType": "SpendEnergy", "_energyAmount": 30, "_energyRefreshAmount": 7})", 30},
             {R"({"_calculationType": "RefreshEnergy", "_energyAmount": 30, "_energyRefreshAmount": 7})", 7},
             {R"({"_calculationType": "ChangeTitle"})", 1},
             {R"({"_battleAmount": 9})", 0},
         })
        EXPECT_EQ(AchievementUtility::GetGoalTarget(account, WithGoals(goal).get(), 0), target) << goal;
    // The trip needs expeditions, so while they were locked only two of the three listed
    // achievements counted. Now all three do.
    Unlock("trips");
    auto all = WithGoals(R"({"_calculationType": "AllAchievementsCompleted", "_achievementList": ["win", "trip", "deal"]})");
    EXPECT_EQ(AchievementUtility::GetGoalTarget(account, all.get(), 0), 3);

    // Starts at 9 to show that a goal index past the end also resets progress to 0.
    int progress = 9;
    EXPECT_EQ(AchievementUtility::GetGoalTarget(account, all.get(), 1, &progress), 0);
    EXPECT_EQ(progress, 0);
    // An unknown type throws instead of passing as a target of 0.
    all->_goals[0]._calculationType = AchievementCalculationType(99);
    EXPECT_THROW(AchievementUtility::GetGoalTarget(account, all.get(), 0), std::logic_error);
}

// Each row is tried with nothing unlocked and again with just the one feature, which proves that
// this feature alone was in the way. In the second row only the later goal needs it, so one
// blocked goal is enough. Duel is among the arena's battles, so listing it next to siege requires
// the arena too.
TEST_F(AchievementUtilityTest, WhatNeedsALockedFeatureCantBeAchieved) {
    for (auto [goals, feature] : {
             std::pair(R"({"_calculationType": "ExpeditionCollected"})", "trips"),
             {R"({}, {"_calculationType": "ChallengeAttempts"})", "trials"},
             {R"({"_calculationType": "CloneTowerBattleAttempts"})", "tower"},
             {R"({"_calculationType": "WinAllianceRaid"})", "guilds"},
             {R"({"_calculationType": "WinBattle", "_validBattles": ["siege", "duel"]})", "duels"},
             {R"({"_calculationType": "WinBattle", "_validBattleType": "PvPArena"})", "duels"},
             {R"({"_calculationType": "WinBattle", "_validCampaigns": ["gated"]})", "gate"},
         }) {
        SCOPED_TRACE(goals);
        // Starts afresh, or features unlocked by earlier rows would still be open.
        account = {};
        EXPECT_FALSE(AchievementUtility::CanBeAchieved(account, WithGoals(goals).get()));
        Unlock(feature);
        EXPECT_TRUE(AchievementUtility::CanBeAchieved(account, WithGoals(goals).get()));
    }
    // Nothing is unlocked for these, and all can be achieved, even an achievement without goals.
    account = {};
    for (const char* goals :
         {"", R"({"_validCampaigns": ["gated"]}, {"_validCampaigns": ["open"]})", R"({"_validBattles": ["siege"]})",
          R"({"_calculationType": "WinBattle", "_validBattleType": "Event"})"})
        EXPECT_TRUE(AchievementUtility::CanBeAchieved(account, WithGoals(goals).get())) << goals;
}

// Progress is added up over all goals and held against the sum of their targets. For try that is 2
// + 2 = 4, so {2, 1} makes 3 and falls short, while {4} is enough though it has a value for one
// goal only. ReadyToCollect counts without any progress. A target of 0 is never reached by
// progress, as none shows with 5.
TEST_F(AchievementUtilityTest, ReadyIsWhoHasReachedItAll) {
    struct {
        const char* id;
        AchievementState state;
        std::vector<int> progress;
        bool ready;
        int total;
    } cases[] = {
        {"try", InProgress, {2, 1}, false, 3}, {"try", InProgress, {4}, true, 4}, {"try", InProgress, {}, false, 0},
        {"try", ReadyToCollect, {}, true, 0},  {"try", Claimed, {2, 2}, true, 4}, {"none", InProgress, {5}, false, 5},
        {"none", ReadyToCollect, {}, true, 0},
    };
    for (auto& c : cases) {
        Set(c.id, c.state, c.progress);
        // Left unset on purpose of the check: AchievementReady has to write both in every case.
        int progress, target;
        EXPECT_EQ(AchievementUtility::AchievementReady(account, A(c.id), &progress, &target), c.ready) << c.id << c.total;
        EXPECT_EQ(progress, c.total);
        EXPECT_EQ(target, c.id == std::string("try") ? 4 : 0);
    }
    EXPECT_FALSE(AchievementUtility::AchievementReady(account, nullptr));
    // An achievement without an entry gets a fresh one with a zero for its single goal. The
    // account itself must not gain an entry from being asked.
    auto fresh = AchievementUtility::GetAchievement(account, A("heal"));
    EXPECT_EQ(fresh->AchievementId, "heal");
    EXPECT_EQ(fresh->Progress, std::vector<int>{0});
    EXPECT_FALSE(account.AchievementInfo->Achievements.Contains("heal"));
}

// Claims add up from row to row. Claiming q2 first changes nothing, as q1 is still open in the
// first line. With q1 claimed as well that line is done, and q3 in chapter 2 is next. After q3
// nothing is left, which gives no achievement and chapter 0.
TEST_F(AchievementUtilityTest, TheMainQuestGoesOnWhereSomethingIsLeft) {
    for (auto [claimed, chapter, next] : {std::tuple("", 1, "q1"), {"q2", 1, "q1"}, {"q1", 2, "q3"}, {"q3", 0, ""}}) {
        // The first row claims nothing, and calling Set with its empty id would add an entry to
        // the account.
        if (*claimed)
            Set(claimed, Claimed);
        const AchievementData* active = AchievementUtility::GetActiveMainQuestAchievement(account);
        EXPECT_EQ(active ? active->_guid : "", next);
        EXPECT_EQ(AchievementUtility::GetActiveMainQuestLineChapter(account), chapter);
        EXPECT_EQ(AchievementUtility::IsInActiveMainQuestLine(account, A("q2")), chapter == 1);
    }
}

// The first unclaimed step is shown, or the last one when all are claimed. Claiming step3 early
// therefore leaves step2 on display, and claiming step2 after that shows step3 again, though it is
// already claimed.
TEST_F(AchievementUtilityTest, AGroupShowsOneStep) {
    for (auto [claimed, shown, index] :
         {std::tuple("", "step1", 0), {"step1", "step2", 1}, {"step3", "step2", 1}, {"step2", "step3", 2}}) {
        if (*claimed)
            Set(claimed, Claimed);
        int at;
        EXPECT_EQ(AchievementUtility::GetCurrentDisplayAchievementForGroup(Get<AchievementGroupData>("chain"), account, &at),
                  A(shown));
        EXPECT_EQ(at, index);
        for (const char* step : {"step1", "step2", "step3"})
            EXPECT_EQ(AchievementUtility::ShouldDisplayAchievement(A(step), account), step == std::string(shown)) << step;
    }
    // An empty group gives no achievement and index -1. An achievement outside any group is shown
    // regardless.
    int at = 0;
    EXPECT_FALSE(AchievementUtility::GetCurrentDisplayAchievementForGroup(Get<AchievementGroupData>("empty"), account, &at));
    EXPECT_EQ(at, -1);
    EXPECT_TRUE(AchievementUtility::ShouldDisplayAchievement(A("win"), account));
}

// Each entry reads as id, a plus if premium, then the reward: m190 is m1 with 90, m3+10 is premium
// m3 with 10. The event allows two missions at once, so those after the first two are premium. The
// id nobody has no record and is left out.
TEST_F(AchievementUtilityTest, MissionsAreSortedForWhoHasThePassAndWhoHasNot) {
    auto order = [&] {
        std::string ids;
        for (auto& mission : AchievementUtility::GetSortedListofBattlePassAchievementData(
                 {"m1", "m2", "m3", "nobody", "m4"}, Get<ScheduledEventData>("pass"), std::as_const(account)))
            ids += mission.AchievementData->_guid + (mission.IsPremium ? "+" : "") + std::to_string(mission.RewardAmount) + " ";
        return ids;
    };
    Set("m2", Claimed);
    // Without the pass, the free mission comes before the premium ones. Holding a ticket turns
    // that round. Claimed m2 is last both times, and among the premium ones the smaller reward
    // leads.
    EXPECT_EQ(order(), "m190 m4+0 m3+10 m210 ");
    account.Currencies.Edit().Items["ticket"] = 1;
    EXPECT_EQ(order(), "m4+0 m3+10 m190 m210 ");

    // Two events list win, and the first is returned. Being in the repeatable pool, as m1 is,
    // doesn't tie an achievement to the event.
    EXPECT_EQ(AchievementUtility::GetEventForAchievement(A("win")), Get<ScheduledEventData>("pass"));
    EXPECT_FALSE(AchievementUtility::GetEventForAchievement(A("m1")));
}

TEST_F(AchievementUtilityTest, TheCacheListsAchievementsOnceAndFollowsTheContent) {
    using enum AchievementCalculationGroup;
    // Try has two goals in this group but is listed once. It comes before win, unlike in WORLD,
    // because the list goes by calculation type first, and attempts precede wins.
    EXPECT_EQ(Ids(AchievementCache::GetAchievementsForCalculationGroup(BattleAttempt)), "try win heal deal ");
    EXPECT_EQ(Ids(AchievementCache::GetAchievementsForCalculationGroup(FuseMod)), "");
    EXPECT_EQ(Ids(AchievementCache::GetAchievementsForCategory(AchievementCategory::Economy)), "");
    // Naming Collection twice doesn't repeat its achievements, and the categories keep the order
    // in which they were asked for.
    EXPECT_EQ(Ids(AchievementCache::GetAchievementsForCategories(
                  {AchievementCategory::Collection, AchievementCategory::Recruit, AchievementCategory::Collection})),
              "orcs5 any5 trip ");
    // Both lists were asked for above, so answers kept from the old records would show up here as
    // an empty Economy or a filled BattleAttempt.
    manager.Dispose();
    Load(R"({"AchievementData": "new", "_category": "Economy"})");
    EXPECT_EQ(Ids(AchievementCache::GetAchievementsForCategory(AchievementCategory::Economy)), "new ");
    EXPECT_EQ(Ids(AchievementCache::GetAchievementsForCalculationGroup(BattleAttempt)), "");
}

TEST_F(AchievementUtilityTest, TheBookPutsTheFurthestFirst) {
    // Sorted by the share of the target reached: heal has 75 of 100, win 2 of 4 and deal 25 of 50.
    // The two halves keep their order from WORLD. None has no progress, and try is last because it
    // is claimed, although it is complete.
    Set("win", InProgress, {2});
    Set("try", Claimed, {2, 2});
    Set("heal", InProgress, {75});
    Set("deal", InProgress, {25});
    EXPECT_EQ(Ids(TavernBookUtility::GetListOfAchievementsByCategory(AchievementCategory::Campaign, account)),
              "heal win deal none try ");

    EXPECT_FALSE(TavernBookUtility::AchievementCategoryReadytoCollect(AchievementCategory::Campaign, account));
    // Full progress isn't enough for the book, which goes by the ReadyToCollect state, whereas
    // AchievementReady would accept this.
    Set("heal", InProgress, {100});
    EXPECT_FALSE(TavernBookUtility::AchievementCategoryReadytoCollect(AchievementCategory::Campaign, account))
        << "the server says when";
    Set("heal", ReadyToCollect, {100});
    EXPECT_TRUE(TavernBookUtility::AchievementCategoryReadytoCollect(AchievementCategory::Campaign, account));
    Set("trip", ReadyToCollect);
    EXPECT_FALSE(TavernBookUtility::AchievementCategoryReadytoCollect(AchievementCategory::Recruit, account)) << "locked";

    // Only collection goals that ask for a faction count as guild member achievements: any5 has
    // none, orcs5 does.
    Set("any5", ReadyToCollect);
    EXPECT_FALSE(TavernBookUtility::GuildMemberAchievementReadytoCollect(account));
    Set("orcs5", ReadyToCollect);
    EXPECT_TRUE(TavernBookUtility::GuildMemberAchievementReadytoCollect(account));

    // The owl's group shows step1 until that is claimed, so a ready step2 stays unnoticed before
    // then.
    Set("step2", ReadyToCollect);
    EXPECT_FALSE(TavernBookUtility::PetAchivementReadytoCollect(account)) << "not its turn";
    Set("step1", Claimed);
    EXPECT_TRUE(TavernBookUtility::PetAchivementReadytoCollect(account));
}
