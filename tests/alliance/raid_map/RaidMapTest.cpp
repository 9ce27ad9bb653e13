#include "account/AccountManager.h"
#include "alliance/raid_map/AllianceMapRaidNode.h"
#include "alliance/raid_map/AllianceRaidNodeOverlay.h"
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/RichText.h"
#include "engine/device/Device.h"
#include "engine/render/Camera.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/net/AllianceRequests.h"
#include "model/net/BattleRequests.h"
#include "model/units/UnitData.h"
#include "net/HttpManager.h"
#include "tests/start/OtherGuild.h"
#include "ui/Screens.h"

/// The leader of an alliance that has just begun the Muster.
struct RaidMapTest : ClientTest {
    using ClientTest::ClientTest;
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-alliances"] = true; });
        ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Owls")));
        Await(Accounts()->ChangeAllianceSettings({}, nullptr, false));
        Await(Accounts()->StartAllianceRaid("kings-return-muster", false));
        ASSERT_TRUE(Accounts()->AllianceRaid());
    }
    static AccountManager* Accounts() { return ServiceLocator::Get<AccountManager>(); }
    static const AllianceRaidNodeInfo& Info(const std::string& place) {
        return *Accounts()->AllianceRaid()->NodeInfos.Find("node-muster-" + place);
    }
    bool OnMap() {
        return PlayUntil([] {
            const HomeState* home = HomeState::Current();
            EXPECT_FALSE(home && home->Loading() && !Robot::Find("GameStateLoadingPanel")) << "the map isn't there yet";
            return Robot::CanTap("AllianceRaidMapPanel/_backButton") && !Robot::Find("WaitingPanel");
        });
    }
    /// By the raid's tab, as a player does.
    void OpenMap() {
        Screens::AllianceRaids();
        ASSERT_TRUE(WaitFor("AlliancePanel/_goRaidButton")) << Player::Sees();
        Robot::Run(0.5f);
        Robot::Tap("AlliancePanel/_goRaidButton");
        ASSERT_TRUE(OnMap()) << Player::Sees();
        Robot::Run(1);
    }
    void Join(OtherGuild& other) {
        ChangeOnServer(other.Session.UserId, [](UserAccount& account) {
            account.FeatureUnlocks.Edit()["open-alliances"] = true;
            account.UserInfo.Edit().GuildName = "<b>Ravenna";
        });
        other.Ask(JOIN_ALLIANCE, Format(R"("AllianceId": "{0}")", Accounts()->AllianceInfo()->Alliance->Id));
        Clock::Set(Clock::Now() + 3601);  // since when he may take part
        Await(Accounts()->GetAlliance(true));
    }
    static AllianceMapRaidNode* Place(const std::string& place) {
        const auto* record = Records().Get<AllianceRaidBattleNodeData>("node-muster-" + place);
        return HomeState::Current()->AllianceRaidSceneScript->FindNode(record);
    }
    static void TapNode(const std::string& place) {
        Robot::Run(1);  // until the camera rests
        const Vec3 point = Camera::Live()->WorldToScreen(Place(place)->Owner().Position() + Vec3(0, 0.8f, 0));
        Robot::Swipe(Vec2(point), Vec2(point));
        Robot::Run(1);
    }
    void ChooseSquad(const std::string& place) {
        TapNode(place);
        Tap("AllianceRaidMapPanel/_battleButton");
        ASSERT_TRUE(WaitUntil([&] { return Info(place).State == AllianceRaidNodeState::BattleInProgress; })) << Player::Sees();
        Tap("RaidConfigPanel/_autoslotBtn");
    }
    void SetOut() {
        Tap("RaidConfigPanel/_goBtn");
        Robot::Run(0.5f);
        if (Robot::CanTap("ConfirmYesNoPanel/_yesButton"))  // Isolde is needed in the belfry
            Robot::Tap("ConfirmYesNoPanel/_yesButton");
    }
    void StartFight(const std::string& place) {
        ChooseSquad(place);
        SetOut();
        ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    }
};

TEST_F(RaidMapTest, HeTakesTheGateAndComesBackToTheMapWithItsStars) {
    OpenMap();
    TapNode("gate");
    EXPECT_EQ(TextAt("_selectedTitleText"), "The Barrow Gate");
    EXPECT_GT(Robot::At("_selectedBonusRewardsGroup/MainButton").Place().Height, 90);
    Tap("AllianceRaidMapPanel/_nodeSelectedCloseButtons");
    StartFight("gate");
    FightToTheEnd(true);
    ASSERT_TRUE(OnMap()) << Player::Sees();
    EXPECT_EQ(Info("gate").State, AllianceRaidNodeState::Completed);
    EXPECT_EQ(AllianceRaidUtility::StarCountEarned(*Accounts()->AllianceRaid(), Account().Id), 3);
    EXPECT_EQ(TextAt("_allianceMemberScoreCollapsed/_scoreTxt"), "3");
    TapNode("gate");
    EXPECT_EQ(TextAt("_selectedStatusText"), "Completed");
    EXPECT_FALSE(Robot::At<Button>("_battleButton").Interactable());
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("_battleHistories"); }));

    Tap("AllianceRaidMapPanel/_nodeSelectedCloseButtons");
    TapNode("belfry");
    EXPECT_EQ(TextAt("_selectedRestrictionsText"), "Leader must be: \nIsolde");
    EXPECT_EQ(TextAt("_selectedClearEffectsNodeText"), "The King in Arms");
    EXPECT_EQ(TextAt("_selectedClearEffectsText"), "While the bells toll, the king is enraged");
    Tap("AllianceRaidMapPanel/_nodeSelectedCloseButtons");
    Tap("AllianceRaidMapPanel/_backButton");
    ASSERT_TRUE(WaitFor("AlliancePanel/_goRaidButton")) << Player::Sees();
    EXPECT_FALSE(Robot::Find("AllianceRaidMapPanel"));
    EXPECT_NE(HomeState::Current()->CurrentState(), HomeSubState::AllianceRaidMap);
}

TEST_F(RaidMapTest, AFightWhoseReportWasLostIsOnTheMapToWhichHeComesBack) {
    OpenMap();
    StartFight("gate");
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 503});
    ASSERT_TRUE(WaitUntil([] { return Fell(true), Robot::CanTap("NetworkRetryPanel/_closeButton"); })) << Player::Sees();
    Servers.Set({});
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(WaitUntil([] { return HomeState::Current() && !HomeState::Current()->Loading(); })) << Player::Sees();
    EXPECT_EQ(Info("gate").State, AllianceRaidNodeState::Completed);
    ForgetComplaints();
}

TEST_F(RaidMapTest, WhoChoosesThePlaceOfAFightThatIsNotCountedYetKeepsIt) {
    OpenMap();
    StartFight("gate");
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 503});
    ASSERT_TRUE(WaitUntil([] { return Fell(false), Robot::CanTap("NetworkRetryPanel/_closeButton"); })) << Player::Sees();
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(OnMap()) << Player::Sees();
    TapNode("gate");
    Tap("AllianceRaidMapPanel/_battleButton");
    EXPECT_EQ(WaitForBox(), "Alliance Raid Error | The connection was lost.");
    Robot::Tap("MessageBoxPanel/_okButton");
    Servers.Set({});
    Tap("AllianceRaidMapPanel/_battleButton");
    Tap("RaidConfigPanel/_autoslotBtn");
    SetOut();
    EXPECT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    ForgetComplaints();
}

TEST_F(RaidMapTest, AsItOpensItsPrizesCoverNobodysHealth) {
    OpenMap();
    Canvas& canvas = Canvas::Screen();
    for (auto [width, height, notch] :
         {std::tuple(1280, 720, 0), {1280, 720, 79}, {1600, 720, 0}, {1600, 720, 79}, {1024, 768, 0}}) {
        canvas.SetPixels(width, height);
        canvas.SetBorders(Vec4(notch, 0, notch, 0));
        Robot::Run(0.1f);
        const Rect prizes = Robot::At("AllianceRaidMapPanel/_progressBar").Place();
        for (const auto* overlay : Robot::At("_raidNodeOverlayParent").Owner().GetAllInChildren<AllianceRaidNodeOverlay>()) {
            const Rect hidden = Overlap(prizes, overlay->Owner().Get<Widget>()->Place());
            EXPECT_FALSE(hidden.Width > 0 && hidden.Height > 0)
                << overlay->RaidNodeData()->_name << " at " << width << "x" << height << " with a notch of " << notch;
        }
    }
    canvas.SetBorders(Vec4(0));
}

TEST_F(RaidMapTest, WhatAnotherMemberHoldsIsSeenWithinAPollAndComesBackWhenHeIsGone) {
    OtherGuild other(Servers.Port());
    Join(other);
    OpenMap();
    other.Ask(SELECT_ALLIANCE_RAID_BATTLE, R"("AllianceRaidNodeId": "node-muster-gate")");
    const double before = Time::Unscaled();
    ASSERT_TRUE(WaitUntil([&] { return Info("gate").State == AllianceRaidNodeState::BattleInProgress; }));
    EXPECT_LE(Time::Unscaled() - before, 16);
    EXPECT_EQ(TextAt("_inProgressText"), "Battle In Progress<br><color=red>" + Literal("<b>Ravenna") + "</color>");
    TapNode("gate");
    EXPECT_EQ(TextAt("_nodeSelectedBattleInProgressText"), "<b>Ravenna");
    EXPECT_FALSE(Robot::Find("_battleButton"));

    Clock::Set(Clock::Now() + Records().Get<BattleData>("muster-gate")->_timeLimitSeconds + 1);  // he never comes back
    ASSERT_TRUE(WaitUntil([] { return Robot::CanTap("_battleButton"); }));
    EXPECT_TRUE(Robot::At<Button>("_battleButton").Interactable());
}

TEST_F(RaidMapTest, WhoComesTooLateOrThinksBetterOfItIsOnTheMapAgain) {
    OtherGuild other(Servers.Port());
    Join(other);
    OpenMap();
    TapNode("gate");
    other.Ask(SELECT_ALLIANCE_RAID_BATTLE, R"("AllianceRaidNodeId": "node-muster-gate")");
    Tap("AllianceRaidMapPanel/_battleButton");
    EXPECT_EQ(WaitForBox(), "Alliance Raid Error | Somebody else is fighting there.");
    EXPECT_TRUE(TookError("409"));
    EXPECT_TRUE(TookError("Failed alliance raid node"));
    ASSERT_TRUE(OnMap()) << Player::Sees();

    other.Ask(SELECT_ALLIANCE_RAID_BATTLE, R"("AllianceRaidNodeId": "node-muster-gate", "CancelSelection": true)");
    ASSERT_TRUE(WaitUntil([&] { return Info("gate").State == AllianceRaidNodeState::Available; }));
    TapNode("gate");
    Tap("AllianceRaidMapPanel/_battleButton");
    ASSERT_TRUE(WaitUntil([&] { return Info("gate").State == AllianceRaidNodeState::BattleInProgress; })) << Player::Sees();
    Tap("RaidConfigPanel/_backBtn");
    ASSERT_TRUE(OnMap()) << Player::Sees();
    EXPECT_EQ(Info("gate").State, AllianceRaidNodeState::Available);
}

TEST_F(RaidMapTest, WhatIsStillKeptForHimAfterACrashOrALostAnswerIsOpenToHim) {
    OpenMap();
    for (bool isKilled : {true, false}) {
        SCOPED_TRACE(isKilled);
        if (isKilled) {
            ChooseSquad("gate");
            Launch();
            ASSERT_TRUE(PlayUntilHome());
            OpenMap();
        } else {
            TapNode("gate");
            Servers.Set({.What = Fault::CutLine, .Path = "/api/alliance/allianceraidbattleselection", .Times = 1});
            Tap("AllianceRaidMapPanel/_battleButton");
            Tap("NetworkRetryPanel/_closeButton");
            EXPECT_EQ(WaitForBox(), "Alliance Raid Error | The connection was lost.");
            ASSERT_TRUE(OnMap()) << Player::Sees();
        }
        ASSERT_TRUE(WaitUntil([] { return Info("gate").State == AllianceRaidNodeState::BattleInProgress; }));
        TapNode("gate");
        EXPECT_FALSE(Robot::Find("_nodeSelectedBattleInProgressGroup"));
        Robot::Tap("AllianceRaidMapPanel/_battleButton");
        ASSERT_TRUE(WaitFor("RaidConfigPanel/_backBtn")) << Player::Sees();
        Tap("RaidConfigPanel/_backBtn");
        ASSERT_TRUE(OnMap()) << Player::Sees();
        EXPECT_EQ(Info("gate").State, AllianceRaidNodeState::Available);
    }
    ForgetComplaints();
}

TEST_F(RaidMapTest, ThereIsAlwaysAWayOut) {
    OpenMap();
    Tap("AllianceRaidMapPanel/_maximizeChatButton");
    Robot::Run(0.5f);
    EXPECT_FALSE(Robot::CanTap("AllianceRaidMapPanel/_backButton"));
    Robot::PressKey(Key::Escape);
    Robot::Run(0.5f);
    EXPECT_TRUE(Robot::CanTap("AllianceRaidMapPanel/_backButton")) << "only the chat is small again";
    Await(Accounts()->AllianceRaidCancel());
    ASSERT_TRUE(WaitFor("AlliancePanel/_closeButton")) << "the raid is over; " << Player::Sees();
    Tap("AlliancePanel/_closeButton");
    Screens::AllianceRaidMap();
    EXPECT_EQ(WaitForBox(), "Alliance Raid Error | No active raid available.");
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_EQ(HomeState::Current()->CurrentState(), HomeSubState::GuildHall);
}

TEST_F(RaidMapTest, TheMapOfARaidThatEndedMeanwhileClosesAtOnce) {
    OpenMap();
    TapNode("gate");
    Tap("AllianceRaidMapPanel/_nodeNotesAddButton");
    ASSERT_TRUE(WaitFor("RaidNodeOfficerCommandPopup/_clearButton"));
    Device::SetPaused(true);
    Clock::Set(Clock::Now() + 3 * 24 * 3600);
    Device::SetPaused(false);
    const double back = Time::Unscaled();
    ASSERT_TRUE(WaitUntil([] { return !Robot::Find("AllianceRaidMapPanel"); })) << Player::Sees();
    EXPECT_LT(Time::Unscaled() - back, 2);
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("RaidNodeOfficerCommandPopup"));
}

TEST_F(RaidMapTest, WhoeverWasAwayFromTheSquadsWhenItEndedIsToldSo) {
    OpenMap();
    ChooseSquad("gate");
    Clock::Set(Clock::Now() + 3 * 24 * 3600);
    std::string told;
    ASSERT_TRUE(PlayUntil([&] {
        if (Robot::CanTap("MessageBoxPanel/_okButton"))
            told = TextAt("MessageBoxPanel/_message");
        return Robot::CanTap("AlliancePanel/_lastRaidRewardDetailsButton");
    })) << Player::Sees();
    EXPECT_EQ(told, "The raid is over. A fight that ends after it doesn't count.");
}

/// Whose leader can open ways and end the raid.
struct RaidBossTest : RaidMapTest {
    RaidBossTest()
        : RaidMapTest(true) {}
    /// Of which his client hears nothing.
    static void Debug(const std::string& clearedPlace, bool ends = false, int horns = 0) {
        Await(ServiceLocator::Get<HttpManager>()->AllianceRaidDebug("node-muster-" + clearedPlace, ends, false, horns));
    }
    bool SeesResult() {
        return PlayUntil([] { return Robot::CanTap("AlliancePanel/_lastRaidRewardDetailsButton"); });
    }
};

TEST_F(RaidBossTest, WhoTakesTheLastPlaceSeesWhatCameOfTheRaid) {
    for (const auto& [id, node] : Accounts()->AllianceRaid()->NodeInfos)
        if (id != "node-muster-gate")
            Debug(id.substr(std::string("node-muster-").size()));
    Await(Accounts()->GetAlliance(true));
    OpenMap();
    StartFight("gate");
    FightToTheEnd(true);
    EXPECT_TRUE(SeesResult()) << Player::Sees();
}

TEST_F(RaidBossTest, WhoeverComesAfterItsEndIsToldAndSeesWhatCameOfIt) {
    for (bool fights : {false, true}) {
        SCOPED_TRACE(fights);
        if (fights) {
            Debug("", false, 300);
            Await(Accounts()->StartAllianceRaid("kings-return-muster", false));
        }
        OpenMap();
        ChooseSquad("gate");
        if (!fights)
            Debug("", true);
        SetOut();
        if (fights) {
            ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
            Debug("", true);
            FightToTheEnd(true);
        } else {
            ASSERT_TRUE(WaitUntil([] { return TookError("There is no raid under way."); })) << Player::Sees();
            EXPECT_TRUE(TookError("battlestart was refused"));
        }
        ASSERT_TRUE(PlayUntil([] {
            return Robot::CanTap("MessageBoxPanel/_okButton") &&
                   TextAt("MessageBoxPanel/_message").starts_with("The raid is over.");
        })) << Player::Sees();
        Robot::Run(0.5f);
        EXPECT_TRUE(SeesResult()) << Player::Sees();
    }
}

TEST_F(RaidBossTest, HeMeetsTheKingAsTheOthersHaveLeftHim) {
    OtherGuild other(Servers.Port());
    Join(other);
    for (const char* place : {"gate", "graves", "kennels", "frost"})
        Debug(place);
    Await(Accounts()->GetAlliance(true));
    OpenMap();
    HomeState::Current()->AllianceRaidSceneScript->SetCameraPan(0.5f, 1);
    Robot::Run(1);
    other.Ask(SELECT_ALLIANCE_RAID_BATTLE, R"("AllianceRaidNodeId": "node-muster-throne")");
    const std::string id = other.Ask(BATTLE_START, R"("BattleData": {"_guid": "muster-throne"})")->BattleGuid;
    other.Ask(BATTLE_COMPLETE, Format(R"("Result": {{"Id": "{0}", "BattleId": "muster-throne", "EnemyResults": [
        {{"EnemyUnitDataId": "hollow-king", "MaxHealth": 99999, "FinalHealth": 77}}]}})",
                                      id));
    ASSERT_TRUE(Info("throne").EnemyState.empty()) << "he hasn't heard of it yet";
    StartFight("throne");
    const auto& units = ServiceLocator::Get<UnitManager>()->Units();
    const auto king = std::ranges::find_if(units, &Unit::IsMainBoss);
    ASSERT_NE(king, units.end());
    EXPECT_LE((*king)->HitPointsStat()->Current(), 77);
}
