#include "ui/controls/Badge.h"
#include "account/PrefsWrapper.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Element.h"
#include "engine/scene/Pattern.h"
#include "model/alliance/Alliance.h"
#include "model/globals/GlobalsData.h"
#include "tests/meta/home/HomeTest.h"

using enum BadgeQuery;

struct BadgeTest : HomeTest {
    BadgeTest() {
        SignIn();
        Dot = Templates::Instantiate("Badge", &Canvas::Screen().Owner())->Get<Badge>();
    }
    void SignInWith(std::string_view features, const std::string& sections = {}) {
        SignIn("{" + Unlocked(features) + (sections.empty() ? "" : ", ") + sections + "}");
    }
    void Join(const std::string& alliance) {
        auto info = std::make_shared<AllianceInfo>();
        ReadJson(*typeOf<AllianceInfo>, info.get(), alliance);
        Account->UpdateAllianceInfo(info, true);
    }
    static bool Shows() { return Robot::Find("_badgeObject"); }

    Badge* Dot;
};

static std::string Money(const std::string& items) { return R"("Currencies": {"Items": {)" + items + "}}"; }
static std::string Battles(const std::string& progress) { return R"("AccountBattleProgress": {)" + progress + "}"; }
static std::string Running(const std::string& id) {
    return R"("EventInfo": {"ActiveEvents": [{"EventId": ")" + id + R"(", "ActiveRepeatableAchievements": ["mission"]}]})";
}
static std::string LastLoginReward(double date) {
    return R"("EventInfo": {"ActiveEvents": [{"$type": "Common.Account.ConsecutiveLoginUserEvent, Common", "EventId": "calendar",
              "LoginCount": 1, "LoginRewardsClaimed": [1, 0], "LastLoginDate": )" +
           NumberText(date, "F0") + "}]}";
}
static std::string Reached(const std::string& id, int state) {
    return R"("AchievementInfo": {"Achievements": {")" + id + R"(": {"State": )" + NumberText(state) + "}}}";
}
static std::string Energy(const std::string& id, int amount) {
    return R"("Energies": {"UserEnergies": {")" + id + R"(": {"EnergyData": ")" + id + R"(", "EnergyAmount": )" +
           NumberText(amount) + "}}}";
}
static std::string Arena(int rank, double claimed) {
    return Energy("gauntlets", 1) + R"(, "LeaderboardInfo": {"Leaderboards": {"ladder": {"HighestRankSinceLastClaim": )" +
           NumberText(rank) + R"(, "LastClaimedRewardDateTime": )" + NumberText(claimed, "F0") + "}}}";
}

TEST_F(BadgeTest, EachQueryTellsTwoAccountsApart) {
    const std::string SHARDS = R"("Characters": [{"UnitDataID": "hero", "CurrentTier": 1, "ShardProgress": 99}], )";
    const std::string WON_BRIDGE = R"("bridge": {"Progress": 1})";
    const struct {
        BadgeQuery Query;
        const char* Features;  // without any one of them it doesn't hold either
        std::string Holds, HoldsNot;
    } CASES[] = {
        {FreeGachaShopItem, "", Money(R"("scroll": 1)"), Money(R"("gems": 99)")},
        {ExpeditionSlotOpen, "expeditions",
         R"("ExpeditionInfo": {"Expeditions": [{"State": 1}, {}], "CurrentMaxExpeditions": 2})",
         R"("ExpeditionInfo": {"Expeditions": [{"State": 1}, {"State": 1}], "CurrentMaxExpeditions": 2})"},
        {ExpeditionReadyToCollect, "expeditions", R"("ExpeditionInfo": {"Expeditions": [{"State": 1}]})",
         R"("ExpeditionInfo": {"Expeditions": [{}]})"},
        {CanTierUp, "guild", SHARDS + Money(R"("gold": 50)"), SHARDS + Money(R"("gold": 49)")},
        {CanCraftEquipment, "guild smithy", R"("CraftItems": {"Items": {"iron": 2}})", R"("CraftItems": {"Items": {"iron": 1}})"},
        {CanSpendTrainingXP, "guild drill", R"("TrainingXPInfo": {"TrainingXP": 101})",
         R"("TrainingXPInfo": {"TrainingXP": 99})"},
        {CanHeartUp, "guild", Reached("heart", 1), Reached("heart", 2)},
        {CanHeartUp, "guild", Reached("heart", 1),
         Reached("heart", 1) + R"(, "Characters": [{"UnitDataID": "hero", "IsUnlocked": false}])"},
        {AbilityUpgradeAvailable, "guild", Money(R"("gold": 20)"), Money(R"("gold": 19)")},
        {HomepageMQbubble, "", Reached("first", 1), Reached("a", 1)},
        {HomepageTavernBook, "quests", Reached("thrift", 1), Reached("daily", 1)},
        {HomepageTavernBook, "quests", Reached("kin", 1), Reached("hoard", 1)},
        {HomepageTavernBook, "quests", Reached("tame", 1), Reached("tame", 2)},
        {AchievementReady, "quests", Reached("daily", 1), Reached("first", 1)},
        {AchievementReady, "quests", Reached("daily", 1), Reached("of-an-older-version", 1)},
        {CampaignBattleReady, "", "", Battles(R"("bridge": {})")},
        {CampaignBattleReady, "", "", Battles(WON_BRIDGE)},
        {CampaignPanelStoryProgress, "", Battles(WON_BRIDGE), Battles(WON_BRIDGE + R"(, "market": {"Progress": 3})")},
        {CampaignPanelStoryHardProgress, "hard", "", Battles(R"("ambush": {"Progress": 1})")},
        {CampaignPanelModMagicProgress, "stones", "", Battles(R"("seance": {"Progress": 1})")},
        {CampaignPanelModPhysicalProgress, "stones", "", Battles(R"("brawl": {"Progress": 1})")},
        {CampaignPanelEpicCharacterPorogress, "other", "", Battles(R"("dragon": {"Progress": 1})")},
        {WeaponQuestAvailable, "weapons", "", Battles(R"("anvil": {"Progress": 1})")},
        {FreeCampaignEnergy, "refills", Energy("vigour", 0), Energy("oil", 0)},
        {FreeRaidEnergy, "refills", Energy("oil", 0), Energy("song", 0)},
        {FreeModEnergy, "refills", Energy("song", 0), Energy("vigour", 0)},
        {NewMail, "", R"("MailBox": {"Inbox": [{"Guid": "new"}]})",
         R"("MailBox": {"Inbox": [{"Guid": "read"}, {"Guid": "old", "ExpirationDate": 5}]})"},
        {EventEnergyAvailable, "", Running("fair") + ", " + Energy("gauntlets", 2),
         Running("fair") + ", " + Energy("gauntlets", 1)},
        {EventAchievementClaimable, "", Running("pass") + ", " + Reached("first", 1),
         Running("fair") + ", " + Reached("first", 1)},
        {EventLoginRewardsClaimable, "", LastLoginReward(NOW - 86400), LastLoginReward(NOW - 60)},
        {EventWorldContributionClaimable, "", Running("wall") + ", " + Money(R"("scroll": 1)"), Running("wall")},
        {PvpBadge, "", Energy("gauntlets", 1), Energy("gauntlets", 0)},
        {PvpBadge, "", Arena(7, NOW - 86400), Arena(7, NOW - 60)},
        {PvpBadge, "", Arena(1, 0), Arena(0, 0)},
        {BattlePass, "store", Running("pass") + ", " + Reached("first", 1), Running("pass")},
        {BattlePass, "store", Running("pass") + ", " + Reached("first", 2) + ", " + Money(R"("ticket": 1)"),
         Running("pass") + ", " + Reached("first", 2)},
        {BattlePass, "store", Running("pass") + ", " + Reached("mission", 1) + ", " + Money(R"("ticket": 1)"),
         Running("pass") + ", " + Reached("mission", 1)},
    };
    Account->UserPrefs()->ViewedMail = {"read"};
    Account->SaveLastViewedBattlePassMissions();
    for (auto& test : CASES) {
        SCOPED_TRACE(*NamesOf(test.Query).NameOf(int(test.Query)) + " " + test.HoldsNot);
        SignInWith(test.Features, test.Holds);
        EXPECT_TRUE(Dot->BadgeQueryCheck(test.Query));
        SignInWith(test.Features, test.HoldsNot);
        EXPECT_FALSE(Dot->BadgeQueryCheck(test.Query));
        for (std::string_view missing : Words(test.Features)) {
            std::string others = test.Features;
            SignInWith(others.erase(others.find(missing), missing.size()), test.Holds);
            EXPECT_FALSE(Dot->BadgeQueryCheck(test.Query)) << "without " << missing;
        }
    }
}

TEST_F(BadgeTest, WhatWasViewedTodayIsNewAgainTomorrow) {
    for (auto [query, view] : {std::pair{NewDailyDungeon, &AccountManager::SaveLastDailyDungeonView},
                               {NewCloneTower, &AccountManager::SaveLastCloneTowerView},
                               {NewChallengeAvailable, &AccountManager::SaveLastChallengeView},
                               {BattlePass, &AccountManager::SaveLastViewedBattlePassMissions}}) {
        Clock::Stop(NOW);
        Dot->SetBadgeQueries({BadgeQuery(1), query});
        SignInWith("dungeon tower challenges store", Running("pass"));
        EXPECT_TRUE(Shows());
        (Account->*view)();
        Robot::Run(1);
        EXPECT_FALSE(Shows());
        Clock::Stop(NOW + 86400);
        Robot::Run(10.5f);
        EXPECT_TRUE(Shows());
    }
}

TEST_F(BadgeTest, AlliancesAndEventsHaveNewsUntilTheyAreViewed) {
    Join(R"({"Alliance": {"RaidInfo": {"State": 1, "ScheduleStartTime": 999999000}},
             "AllianceMembers": [{"Id": "me", "GroupUserInfo": {"state": 1}}, {"GroupUserInfo": {"state": 3}}]})");
    EXPECT_TRUE(Dot->BadgeQueryCheck(AllianceMemberRequest));
    EXPECT_TRUE(Dot->BadgeQueryCheck(AllianceRaidScheduled));
    EXPECT_FALSE(Dot->BadgeQueryCheck(AllianceRaidStarted));
    Account->SaveLastRaidScheduledView();
    EXPECT_FALSE(Dot->BadgeQueryCheck(AllianceRaidScheduled));

    Join(R"({"Alliance": {"RaidInfo": {"State": 2, "StartTime": 999999000}},
             "AllianceMembers": [{"Id": "me", "GroupUserInfo": {"state": 2}}, {"GroupUserInfo": {"state": 3}}]})");
    Send(R"({"EventInfo": {"ActiveEvents": [{"EventId": "fair", "StartDate": 999999000}]}})");
    EXPECT_FALSE(Dot->BadgeQueryCheck(AllianceMemberRequest));
    EXPECT_TRUE(Dot->BadgeQueryCheck(AllianceRaidStarted));
    Join(R"({"Alliance": {"RaidInfo": {"State": 2, "StartTime": 999999000}},
             "AllianceMembers": [{"Id": "me", "GroupUserInfo": {"state": 3}}]})");
    EXPECT_FALSE(Dot->BadgeQueryCheck(AllianceRaidStarted)) << "he has only asked to join";
    Join(R"({"Alliance": {"RaidInfo": {"State": 2, "StartTime": 999999000}},
             "AllianceMembers": [{"Id": "me", "GroupUserInfo": {"state": 2}}]})");
    EXPECT_TRUE(Dot->BadgeQueryCheck(NewActiveEvent));
    Account->SaveLastRaidStartedView();
    Account->SaveLastEventViewed();
    EXPECT_FALSE(Dot->BadgeQueryCheck(AllianceRaidStarted));
    EXPECT_FALSE(Dot->BadgeQueryCheck(NewActiveEvent));

    Send(R"({"EventInfo": {"ActiveEvents": [{"EventId": "of-a-newer-version", "StartDate": 1000000001}]}})");
    EXPECT_FALSE(Dot->BadgeQueryCheck(NewActiveEvent));
    EXPECT_TRUE(TookError("No data for guid of-a-newer-version"));
}

TEST_F(BadgeTest, InTheStoreSomethingFreeGoesBeforeNewWares) {
    const std::string STOCKED = R"("StoreInfo": {"ItemShop": {"LastRefreshTime": 999999000}})";
    Dot->SetBadgeQueries({NewItemShopInventory});
    SignInWith("store other", STOCKED);
    EXPECT_TRUE(Robot::Find("_secondaryBadgeObject") && !Robot::Find("_primaryBadgeObject"));
    SignInWith("store", STOCKED);
    EXPECT_TRUE(Robot::Find("_primaryBadgeObject") && !Robot::Find("_secondaryBadgeObject"));
    Account->SaveLastItemShopView();
    EXPECT_FALSE(Shows());
    Clock::Stop(NOW + 28800);
    EXPECT_TRUE(Dot->BadgeQueryCheck(NewItemShopInventory));
}

TEST_F(BadgeTest, AQueryThatFailsLeavesItToTheNext) {
    Records->Globals()->_raidEnergy = {};
    Dot->SetBadgeQueries({FreeRaidEnergy, CampaignBattleReady});
    Dot->UpdateBadge();
    EXPECT_TRUE(TookError("Failed badge query check for FreeRaidEnergy: "));
    EXPECT_TRUE(Shows());
    Dot->SetBadgeQueries({});
    Dot->UpdateBadge();
    EXPECT_FALSE(Shows());
}
