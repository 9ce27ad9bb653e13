#include "tests/battle/session/BattleStateTest.h"
#include "battle/session/KeptFight.h"
#include "engine/base/Clone.h"
#include "engine/content/Content.h"
#include "engine/device/CrashService.h"
#include "engine/device/Device.h"
#include "engine/http/Http.h"
#include "meta/home/HomeState.h"
#include "model/account/UserInventory.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/net/ErrorDetails.h"
#include "model/story/TutorialGlobalsData.h"
#include "services/ClientBootstrap.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/BreadcrumbManager.h"
#include "ui/UIManager.h"
#include <random>
#include <set>

static constexpr const char* COMPLETE = "/api/battle/battlecomplete";

TEST_F(BattleStateTest, AWonBattleIsReportedAndChangesTheAccount) {
    GoHome();
    const int gold = Gold(), energy = Energy();
    SetOut();
    ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
    EXPECT_FALSE(Robot::Find("GameStateLoadingPanel"));
    EXPECT_EQ(Energy(), energy - Bridge()->_cost._amount);
    EXPECT_GT(Battle().BattleParameters->RandomSeed, 0);

    ServiceLocator::Get<UnitManager>()->PlayerUnits()[1]->Die();
    CrashService::Send({.Error = "error"});
    const std::string report = CrashService::Sent.back().Attachments.at(0).Text;
    EXPECT_NE(report.find("game state: BattleState\nsub state: BattleInProgressState\ninitializing: False\nunits: "),
              report.npos);
    EXPECT_NE(report.find(" (dead), "), report.npos) << report;
    EXPECT_TRUE(report.ends_with(", \nlast battle: toll-bridge\n")) << report;
    ASSERT_TRUE(WinAndGoHome()) << Player::Sees();
    EXPECT_TRUE(Battle().FirstWinForThisBattle);
    EXPECT_FALSE(Battle().BattleResult->Rewards.empty());
    EXPECT_GT(Gold(), gold);
    EXPECT_EQ(Account().AccountBattleProgress->Find("toll-bridge")->Progress, BattleProgressState::Star2);

    SetOut();
    ASSERT_TRUE(Win());
    EXPECT_FALSE(Battle().FirstWinForThisBattle);
    EXPECT_FALSE(Battle().BattleResult->FirstTime);
    EXPECT_TRUE(PlayUntilHome());
}

TEST_F(BattleStateTest, ARefusedStartLeadsHome) {
    GoHome();
    SetOut(Catalogue().Get<BattleData>("hollow-throne"));
    EXPECT_TRUE(WaitForBox().starts_with("Battle Start Error"));
    EXPECT_TRUE(PlayUntilHome());
    EXPECT_EQ(Battle().BattleData(), nullptr);
    ForgetComplaints();
}

TEST_F(BattleStateTest, WhoTurnsBackOnTheWayHasPaidAllTheSame) {
    GoHome();
    const int energy = Energy();
    Servers.Set({.What = Fault::Slow, .Path = "/api/battle/battlestart", .Seconds = 1000});
    SetOut();
    Robot::Run(1);
    States().ChangeState<HomeState>();
    EXPECT_TRUE(WaitUntil([&] {
        Servers.Set({});
        return Energy() == energy - Bridge()->_cost._amount;
    }));
    EXPECT_TRUE(PlayUntilHome()) << "and no battle begins";
}

TEST_F(BattleStateTest, AStartThatWasGivenUpAndComesLateEndsNoOtherFight) {
    GoHome();
    const int energy = Energy();
    Servers.Set({.What = Fault::Late, .Path = "/api/battle/battlestart", .Seconds = 3600, .Status = 504, .Times = 1});
    SetOut();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
    EXPECT_EQ(Energy(), energy);

    SetOut();
    ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
    LetArrive("/api/battle/battlestart");
    ASSERT_TRUE(WinAndGoHome()) << Player::Sees();
    EXPECT_TRUE(Account().AccountBattleProgress->Contains("toll-bridge"));
    EXPECT_EQ(Energy(), energy - Bridge()->_cost._amount);
    ForgetComplaints();
}

TEST_F(BattleStateTest, ASessionThatExpiresOnTheWayIsWhatThePlayerIsTold) {
    GoHome();
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlestart", .Status = 602});
    SetOut();
    ASSERT_TRUE(WaitUntil([] { return TookError("Failed to load next battle"); }));
    EXPECT_EQ(TextAt("MessageBoxPanel/_header"), "Session Expired");
    ForgetComplaints();
}

TEST_F(BattleStateTest, AFailedDownloadIsTriedAgain) {
    GoHome();
    Content::Cache().Clear();
    Servers.Set({.What = Fault::Refused, .Path = "/content", .Status = 404});
    States().ChangeState<BattleState>()->LoadBattle(
        BattleBridgeState::ScriptedBattleParams(Catalogue().Globals()->_firstFtueBattle));
    EXPECT_EQ(WaitForBox(), "Error | Failed to download assets. Press OK to retry.");
    MessageBoxPanel::ShowMessageBox("News Error", "");  // takes its place
    Servers.Set({});
    std::set<std::string> firstWords;
    EXPECT_TRUE(PlayUntil([&] {
        if (Robot::Find("GameStateLoadingPanel"))
            firstWords.insert(TextAt("GameStateLoadingPanel/_loadingText").substr(0, 7));
        return IsFighting();
    })) << Player::Sees();
    EXPECT_TRUE(firstWords.contains("Downloa") && firstWords.contains("Loading"));
    EXPECT_TRUE(Device::KeepsAwake());
    ForgetComplaints();
}

TEST_F(BattleStateTest, WithoutRewardsTheWayLeadsBackAlongTheHistory) {
    struct Trail : BreadcrumbPanel {
        using BreadcrumbPanel::BreadcrumbPanel;
        void Load() override { FollowedIn = Where(); }
        std::string FollowedIn;
    };
    GoHome();
    Servers.Set({.What = Fault::Refused, .Path = COMPLETE, .Status = 409});
    for (bool isAtHome : {true, false}) {
        SetOut();
        ASSERT_TRUE(Win());
        auto trail = std::make_shared<Trail>(nullptr, isAtHome ? nullptr : States().GetState<BattleBridgeState>());
        ServiceLocator::Get<BreadcrumbManager>()->AddBreadcrumb(trail);
        EXPECT_TRUE(WaitForBox().starts_with("Battle Completion Error"));
        EXPECT_TRUE(WaitUntil([&] { return !trail->FollowedIn.empty(); }));
        EXPECT_EQ(trail->FollowedIn, isAtHome ? "HomeState" : "BattleEndSubState");
        EXPECT_TRUE(Battle().BattleResult->Rewards.IsNull());
    }
    ForgetComplaints();
}

TEST_F(BattleStateTest, AReplyThatComesAfterTwentySecondsIsIgnoredAlsoInTheNextBattle) {
    GoHome();
    SetOut();
    Servers.Set({.What = Fault::Slow, .Path = COMPLETE, .Seconds = 1000});
    ASSERT_TRUE(Win());
    LetPass(18);
    EXPECT_TRUE(Robot::Find("WaitingPanel"));
    EXPECT_EQ(LoggedErrors(), Texts{});
    LetPass(7);
    EXPECT_EQ(WaitForBox(), "Error | Combat network call timed out. Completion may have not be recorded.");
    EXPECT_TRUE(TookError("_networkCallComplete not set to true after 20 seconds"));
    EXPECT_TRUE(TookError("_assetLoadingComplete not set to true after 20 seconds"));
    EXPECT_EQ(Where(), "HomeState");
    EXPECT_FALSE(Robot::Find("WaitingPanel"));

    States().ChangeState<BattleState>()->LoadBattle(Battle().BattleParameters);
    EXPECT_TRUE(WaitUntil([&] {
        Servers.Set({});  // again and again: the server may only now be getting to hold its reply back
        return TookError("Battle Complete call finally completed after waiting");
    }));
    EXPECT_TRUE(WaitUntil(IsFighting));
    EXPECT_TRUE(Battle().BattleResult->Rewards.empty());
    States().ChangeState<HomeState>();
    EXPECT_TRUE(PlayUntil([] { return Robot::Find("RewardPanel"); })) << "but what it brought is shown at home";
}

TEST_F(BattleStateTest, ThePlayerMayTakeHisTimeToSendTheResultAgain) {
    GoHome();
    SetOut();
    Servers.Set({.What = Fault::CutLine, .Path = COMPLETE});
    ASSERT_TRUE(Win());
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton"));
    LetPass(60);
    Servers.Set({});
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_FALSE(TookError("20 seconds"));
    EXPECT_FALSE(Battle().BattleResult->Rewards.empty());
    ForgetComplaints();
}

TEST_F(BattleStateTest, AFightThatIsWonWhileHeIsAskedAboutSomethingElseIsReportedAfterwards) {
    GoHome();
    for (bool givesUp : {false, true}) {
        SCOPED_TRACE(givesUp);
        SetOut();
        ASSERT_TRUE(WaitUntil(IsFighting));
        Servers.Set({.What = Fault::CutLine, .Path = "/api/"});
        Device::SetPaused(true);
        Clock::Set(Clock::Now() + 600);
        Device::SetPaused(false);  // and the game asks whether there is maintenance
        ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton"));
        ASSERT_TRUE(Win() && WaitUntil([] { return !Http::IsBusy(); }));
        LetPass(60);
        EXPECT_FALSE(Robot::Find("MessageBoxPanel")) << TextAt("MessageBoxPanel/_message");
        if (givesUp) {
            Robot::Tap("NetworkRetryPanel/_closeButton");
            Robot::Run(1);
            EXPECT_FALSE(Robot::Find("MessageBoxPanel")) << TextAt("MessageBoxPanel/_message");
            ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton")) << Player::Sees();
        }
        Servers.Set({});
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        EXPECT_FALSE(Battle().BattleResult->Rewards.empty());
    }
    ForgetComplaints();
}

TEST_F(BattleStateTest, AWonFightCountsOnceWhateverBecomesOfItsReport) {
    enum class LineIsBack { OnTheWayHome, AtTheNextStart, AtHome };
    GoHome();
    for (const Fault::Kind kind : {Fault::Refused, Fault::ErrorStatus})  // with the latter only the answer is lost
        for (const LineIsBack moment : {LineIsBack::OnTheWayHome, LineIsBack::AtTheNextStart, LineIsBack::AtHome}) {
            SCOPED_TRACE(Format("fault {0}, line is back {1}", int(kind), int(moment)));
            const int gold = Gold();
            SetOut();
            Servers.Set({.What = kind, .Path = COMPLETE, .Status = 503});
            ASSERT_TRUE(Win() && WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
            if (moment == LineIsBack::AtHome) {
                Robot::Tap("NetworkRetryPanel/_closeButton");
                EXPECT_TRUE(WaitForBox().starts_with("Battle Completion Error"));
                Robot::Tap("MessageBoxPanel/_okButton");
                ASSERT_TRUE(WaitUntil(Player::IsAtHome)) << "nobody asks him again: " << Player::Sees();
            }
            const int present = 1000;  // since then: an answer from before would hide it
            ChangeOnServer(Account().Id, [&](UserAccount& account) {
                account.Currencies.Edit().Items[Catalogue().Globals()->_softCurrency._guid] += present;
            });
            Servers.Set({});
            if (moment == LineIsBack::OnTheWayHome)
                Robot::Tap("NetworkRetryPanel/_closeButton");
            else if (moment == LineIsBack::AtTheNextStart)
                Launch();
            ASSERT_TRUE(PlayUntil([] { return Robot::Find("RewardPanel"); })) << Player::Sees();
            ASSERT_TRUE(PlayUntilHome());
            EXPECT_GT(Gold(), gold + present);
            Servers.TakeCalls();
            States().ChangeState<HomeState>();
            ASSERT_TRUE(PlayUntilHome());
            EXPECT_EQ(std::ranges::count(Servers.TakeCalls(), Format("POST {0}", COMPLETE)), 0);
        }
    ForgetComplaints();
}

TEST_F(BattleStateTest, WhileTheLastFightIsNotCountedHomeLeavesThePlayerInPeace) {
    GoHome();
    BattleResult fight;
    fight.Id = "fight";
    fight.BattleId = Bridge()->_guid;
    auto letTwoMinutesPass = [] {
        WaitUntil([end = Time::Unscaled() + 120] { return Robot::Find("NetworkRetryPanel") || Time::Unscaled() > end; });
    };
    for (int status : {500, 503, ASK_AGAIN}) {
        SCOPED_TRACE(status);
        KeptFight::Keep(fight);
        Servers.Set({.What = Fault::Refused, .Path = COMPLETE, .Status = status});
        States().ChangeState<HomeState>();
        ASSERT_TRUE(PlayUntilHome());
        Servers.TakeCalls();
        letTwoMinutesPass();
        EXPECT_FALSE(Robot::Find("NetworkRetryPanel"));
        const Texts calls = Servers.TakeCalls();
        EXPECT_GT(std::ranges::count(calls, Format("POST {0}", COMPLETE)), 3);
        EXPECT_TRUE(std::ranges::none_of(calls, [](const std::string& call) { return call.find("login") != call.npos; }));
        Servers.Set({});
        letTwoMinutesPass();
        EXPECT_FALSE(KeptFight::IsKept());
    }
    ForgetComplaints();
}

TEST_F(BattleStateTest, ALevelThatTheLastFightBringsLateCountsInTheNext) {
    GoHome();
    SetOut();
    Servers.Set({.What = Fault::Refused, .Path = COMPLETE, .Status = 503});
    ASSERT_TRUE(Win() && WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(PlayUntilHome());
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        auto hero = std::make_shared<Character>(Cloned(*account.Characters->front()));
        hero->CurrentLevel = 9;
        account.Characters.Edit().front() = hero;
    });
    Servers.Set({});
    SetOut();
    ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
    EXPECT_EQ(Battle().BattleParameters->PlayerComp[0][0]->CurrentLevel, 9);
    ForgetComplaints();
}

TEST_F(BattleStateTest, GearAndSkinsOfAFightThatIsNotCountedYetAreNotHandedOutBeforeIt) {
    GoHome();
    SetOut();
    Servers.Set({.What = Fault::ErrorStatus, .Path = COMPLETE, .Status = 503});  // only the answer is lost
    ASSERT_TRUE(Win() && WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
    const std::string piece = Catalogue().Get<EquipmentData>()->_guid, skin = "corvin-greenwood";
    ChangeOnServer(Account().Id, [&](UserAccount& account) {
        account.Equipment.Edit().Items[piece] = 1;
        account.Skins.Edit().Items[skin] = 2;
    });
    Player.Answered.clear();
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(PlayUntilHome());
    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    States().ChangeState<HomeState>();
    ASSERT_TRUE(PlayUntilHome());
    Robot::Run(2);
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(std::ranges::count(Player.Answered, "Lost and Found"), 0);
    EXPECT_EQ(Account().Equipment->Items.Get(piece), 1);
    EXPECT_EQ(Account().Skins->Items.Get(skin), 2);
    Servers.Set({});
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("RewardPanel"); })) << Player::Sees();
    EXPECT_TRUE(PlayUntil([&] { return Account().Equipment->Items.Get(piece) == 0 && Account().Skins->Items.Get(skin) == 1; }))
        << Player::Sees();
    ForgetComplaints();
}

TEST_F(BattleStateTest, WhoSignedInElsewhereMeanwhileIsToldNothingElse) {
    GoHome();
    SetOut();
    ASSERT_TRUE(WaitUntil(IsFighting));
    Await(Http::Send({.Url = Format("{0}/api/auth/login/{1}/False", Servers.Url(), Account().Id)}));
    ASSERT_TRUE(Win());
    const std::string told = WaitForBox();
    EXPECT_TRUE(told.starts_with("Session Expired | ")) << told;
    LetPass(60);
    EXPECT_EQ(WaitForBox(), told);
    Robot::Tap("MessageBoxPanel/_okButton");
    EXPECT_TRUE(Device::IsQuitting());
    EXPECT_TRUE(TookError("session has expired"));
}

TEST_F(BattleStateTest, ANewPlayerFightsTheIntroAndTheTutorialOnceBeforeHeIsNamed) {
    GetsFirstBattles = true;
    Launch();
    ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    EXPECT_EQ(Battle().BattleType(), BattleType::FirstTime);
    EXPECT_FALSE(Robot::CanTap("SkipCinematicPanel/SkipButton"));
    Robot::Tap("SkipCinematicPanel/ActivateButton");
    Robot::Run(0.5f);
    Robot::Tap("SkipCinematicPanel/SkipButton");
    EXPECT_TRUE(WaitForBox().starts_with(Catalogue().Get<TutorialGlobalsData>()->_leaveGuildTitle));
    ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    EXPECT_EQ(Battle().BattleType(), BattleType::FtueBattle);

    Launch();
    ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    EXPECT_EQ(Battle().BattleType(), BattleType::FtueBattle);
    ASSERT_TRUE(PlayUntil([] { return Where() == "FirstTimeLoginState"; }));

    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Battle().BattleData(), nullptr);
}

struct BattleMishapTest : BattleStateTest, testing::WithParamInterface<int> {};

TEST_P(BattleMishapTest, NothingHangsAndNothingIsTakenOrGivenTwice) {
    enum Mishap { Reset, Quitting, LostLine, Count };
    const Texts moments = {"BattleBridgeState", "BattleLoadSubState", "BattleInProgressState", "BattleEndSubState"};
    std::mt19937 random{uint32_t(GetParam())};
    GoHome();
    SetOut();
    ASSERT_TRUE(Win() && PlayUntilHome());  // the first win gives more, and levels that fill the energy
    int gold = Gold();
    SetOut();
    ASSERT_TRUE(Win() && PlayUntilHome());
    const int purse = Gold() - gold;

    for (const std::string& moment : moments) {
        const Mishap mishap = Mishap(GetParam() % Count);
        const uint32_t frames = random() % 3;
        SCOPED_TRACE(Format("mishap {0}, {1} frames into {2}", int(mishap), frames, moment));
        gold = Gold();
        const int energy = Energy();
        SetOut();
        ASSERT_TRUE(WaitUntil([&] { return KillEnemies(), Where() == moment; }));
        if (IsFighting())
            ServiceLocator::Get<EncounterManager>()->SetNormalTimeScale(3);
        for (uint32_t i = 0; i < frames; i++)
            Frame::Run(0.01);
        if (mishap == Reset) {
            ClientBootstrap::SoftReset();
            Frame::Run(0.01);
        } else if (mishap == Quitting)
            Quit();
        else
            Servers.Set({.What = Fault::CutLine, .Path = "/api/battle", .Times = 2});
        ASSERT_TRUE(WinAndGoHome()) << Where() << ", " << Player::Sees();
        if (mishap == LostLine) {
            Servers.Set({});
            ForgetComplaints();
        }
        Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
        EXPECT_LE(energy - Energy(), Bridge()->_cost._amount);
        EXPECT_TRUE(Gold() == gold + purse || (Gold() == gold && mishap != LostLine)) << Gold() - gold << " of " << purse;
        EXPECT_EQ(Time::Scale(), 1);
        EXPECT_FALSE(Device::KeepsAwake());
    }
}
INSTANTIATE_TEST_SUITE_P(Seed, BattleMishapTest, testing::Range(0, 6));
