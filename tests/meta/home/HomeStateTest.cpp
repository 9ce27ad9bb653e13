/*
 * Drives the home state from outside, through whole entries, exits and changes of view, and judges
 * it by what can be found, tapped or heard. Entry is asynchronous: a test calls
 * EnterStateWithAction or EnterHome, lets frames pass with Robot::Run or StepUntil, and then looks
 * at the screen. Where a failure is provoked, its error text is asked for with TookError and the
 * screen is checked as well. The later tests send touches and taps to a character in the yard and
 * count what comes of them.
 */
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "assets/AssetManager.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/Text.h"
#include "engine/device/Device.h"
#include "meta/home/HomePanel.h"
#include "meta/home/HomePanel_MQBubble.h"
#include "meta/yard/MacroInputManager.h"
#include "meta/yard/NametagPanel.h"
#include "model/account/UserAllianceInfo.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/MacroStateAIData.h"
#include "model/units/UnitData.h"
#include "modes/tower/CloneTowerSceneScript.h"
#include "realtime/SessionManager.h"
#include "store/recruiting/GachaShopSceneScript.h"
#include "tests/meta/yard/YardTest.h"
#include "tests/net/NetTest.h"

struct HomeStateTest : YardTest {};

TEST_F(HomeStateTest, ItShowsTheYardUnderTheHomeScreenAndRunsItsActionOnce) {
    std::string heard;
    // This listener stays for both entries of the test, so it must be heard twice, while the
    // action belongs to the first entry alone.
    Home->OnEnterComplete.AddListener([&] { heard += "complete "; });
    // The action notes the moment at which it runs: the home panel must exist while the state
    // still counts as loading. Any other moment puts the wrong words into `heard` and fails the
    // comparison below.
    HomeState::EnterStateWithAction(
        [&] { heard += Home->Loading() && Robot::Find("HomePanel") ? "action " : "too early or late "; });
    EXPECT_EQ(Home->CurrentState(), HomeState::SubState::Loading);
    EXPECT_TRUE(Robot::Find("GameStateLoadingPanel"));
    StepUntil([&] { return !Home->Loading(); });
    EXPECT_EQ(Present().size(), 3u) << "nobody pops up before the player's eyes";
    Robot::Run(1);
    EXPECT_EQ(Home->CurrentState(), HomeState::SubState::GuildHall);
    EXPECT_FALSE(Robot::Find("GameStateLoadingPanel"));

    StepUntil([] { return ServiceLocator::Get<SessionManager>()->IsConnected(); });

    Leave();
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("HomePanel"));
    EnterHome();
    // The order matters too: the action comes before the first completion, and the second entry
    // adds just one more "complete ".
    EXPECT_EQ(heard, "action complete complete ");
    // Coming back must not double the characters or leave old name tags behind, so both counts are
    // still three.
    EXPECT_EQ(Present().size(), 3u);
    EXPECT_EQ(TextsOf<NametagPanel>().size(), 3u);
}

TEST_F(HomeStateTest, EnteredAgainFromATapItEndsWithItsPanelOpen) {
    EnterHome();
    Robot::Run(1);
    // The lambda captures nothing on purpose: its closure is a temporary, and a coroutine that
    // resumed later would reach its captures through a dead object.
    Start([]() -> Task<> {
        co_await NextFrame();  // early in a frame, as a tap comes
        HomeState::EnterStateWithAction({});
        // The panel that was open before must be closed straight after the second entry; the end
        // of the test shows that it opens again.
        EXPECT_EQ(ServiceLocator::Get<UIManager>()->Get<HomePanel>()->State(), PanelState::Closed);
    }());
    // Home is still loaded from the first entry until the coroutine resumes. Without these frames
    // the wait below could be over before the second entry has begun.
    Robot::Run(0.05f);
    StepUntil([&] { return !Home->Loading(); });
    Robot::Run(1);
    EXPECT_TRUE(Robot::CanTap("HomePanel/_raidSelect"));
}

/// A story calls the player home and then closes all that is open.
TEST_F(HomeStateTest, ClosingAllPanelsLeavesHomeAsItIs) {
    HomeState::EnterStateWithAction({});
    // The first call comes in the middle of loading and must spare the loading panel. The second
    // comes when home is up, with the bubble open besides.
    Ui->CloseAll(false);
    EXPECT_TRUE(Robot::Find("GameStateLoadingPanel"));
    StepUntil([&] { return !Home->Loading(); });
    Ui->Open<HomePanel_MQBubble>();
    Ui->CloseAll(false);
    Robot::Run(1);
    for (const char* panel : {"HomePanel", "NametagPanel"})
        EXPECT_TRUE(Robot::Find(panel)) << panel;
    EXPECT_EQ(Ui->Get<HomePanel_MQBubble>()->State(), PanelState::Open);
}

TEST_F(HomeStateTest, LeftWhileItLoadsItShowsNothingLater) {
    // Any completion fails the test, even one that comes long after home was left.
    Home->OnEnterComplete.AddListener([] { ADD_FAILURE(); });
    HomeState::EnterStateWithAction({});
    Leave();
    // Gives a load that was already under way the time to finish, since a late result is what
    // could bring the panels back.
    Robot::Run(2);
    EXPECT_FALSE(Robot::Find("HomePanel"));
    EXPECT_FALSE(Robot::Find("GameStateLoadingPanel"));
}

TEST_F(HomeStateTest, AViewThatFailsLeavesNobodyBeforeAnEmptyScreen) {
    EnterHome();
    // Lets half a second pass before it looks, so each call also moves the game on. Both the state
    // and a panel that takes taps are needed; either alone could hide an empty screen.
    auto isInTheYard = [&] {
        Robot::Run(0.5f);
        return Home->CurrentState() == HomeState::SubState::GuildHall && Robot::CanTap("HomePanel/_raidSelect");
    };
    Home->ChangeToManageState();
    // The way back to the guild hall now meets a character that no longer exists. An error is
    // expected, but the player must still arrive.
    Yard().Characters().front()->Destroy();
    Home->ChangeToGuildHallState();
    EXPECT_TRUE(TookError("There is no Object here"));
    EXPECT_TRUE(isInTheYard());

    // Pairs each view with the call that enters it. The view is destroyed first and then entered,
    // and home must fall back to the yard.
    const std::pair<Ref<Component>, Action> views[] = {
        {Home->ManageCharacterRenderer, [this] { Home->ChangeToManageState(); }},
        {Home->GachaShopSceneScript, [this] { Home->ChangeToRecruitState(nullptr); }},
        {Home->CloneTowerSceneScript, [this] { Home->ChangeToCloneTowerState(); }},
        {Home->AllianceRaidSceneScript, [this] { Home->ChangeToAllianceRaidState(); }}};
    for (const auto& [view, enter] : views) {
        // Read while the view still exists, because the messages below need the path after
        // Destroy.
        const std::string path = view->Path();
        view->Destroy();
        Robot::Run(0.1f);
        enter();
        EXPECT_TRUE(TookError("There is no ")) << path;
        EXPECT_TRUE(isInTheYard()) << path;
    }
}

TEST_F(HomeStateTest, WithoutItsSceneItAsksForARestart) {
    (*Records)->Globals()->_homeScene = {"scenes/Nowhere"};
    EnterHome();
    EXPECT_TRUE(TookError("Nowhere"));
    EXPECT_TRUE(TookError("Failed to load home scene"));
    EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_header").Value(), "Assets Failed to Update");
    // Asking for the guild hall after the failed load must not bring up a panel that has no scene
    // behind it.
    Home->ChangeToGuildHallState();
    EXPECT_FALSE(Robot::Find("HomePanel"));
}

TEST_F(HomeStateTest, AMemberWhoseAllianceIsNotSentGetsNoFurther) {
    LocalServer server;
    // Every request under /api/ is refused, so the alliance named in the account below cannot be
    // fetched.
    server.Handle("/api/", [](const ServerRequest&) { return ServerReply{400, "{}"}; });
    server.Start();
    UseServers(server.Url());
    auto account = Records->NewAccount();
    account->AllianceInfo.Edit().AllianceId = "owls";
    Account->UpdateUserAccount(account, true);

    // The action must not run, because the entry stops before home is ready; at the end the state
    // is still loading.
    HomeState::EnterStateWithAction([] { ADD_FAILURE(); });
    StepUntil([] { return Robot::Find("MessageBoxPanel"); });
    Robot::Run(1);
    EXPECT_TRUE(TookError("HTTP Error (400)"));
    EXPECT_TRUE(TookError("Failed to get alliance"));
    EXPECT_TRUE(TookError("In an alliance but no alliance info"));
    EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_header").Value(), "Server Error");
    EXPECT_TRUE(Home->Loading());
}

TEST_F(HomeStateTest, ANewPlayerDownloadsWhatComesNextWhileHeLooksAround) {
    auto* assets = ServiceLocator::Get<AssetManager>();
    std::vector<DownloadPreloadSet> downloaded;
    assets->OnDownloadComplete.AddListener([&](bool) { downloaded.push_back(assets->DownloadSet()); });
    const auto& battles = (*Records)->Globals()->_mainCampaign->_worlds.at(0)->_battles;
    for (size_t won = 0; won <= 2; won++) {
        // A fresh account each round, so its progress is exactly the first `won` battles: none,
        // then one, then two.
        auto account = Records->NewAccount();
        for (size_t i = 0; i < won; i++)
            account->AccountBattleProgress.Edit()[battles.at(i)._guid].Progress = BattleProgressState::Star1;
        Account->UpdateUserAccount(account, true);
        EnterHome();
    }
    // Three homecomings give two downloads, so one of them completes none, and the small set comes
    // before the full one.
    EXPECT_EQ(downloaded, (std::vector{DownloadPreloadSet::FirstDungeon, DownloadPreloadSet::Everything}));
}

TEST_F(HomeStateTest, ACharacterAnswersATapButNoDragAndNoPressThatBeganOnAButton) {
    MacroStateAIData& behaviour = *Records->Get<UnitData>("odo")->_homesScreenAI;
    behaviour._onTapEmotes = {{"Bow", 1}};
    // Speech is switched off so that a tap can be answered by a motion, and "Bow" is the one emote
    // to choose from.
    behaviour._canSpeechBubble = false;
    EnterWith({"odo"});
    std::string heard;
    auto* input = ServiceLocator::Get<MacroInputManager>();
    input->OnClick.AddListener([&](Vec2) { heard += "click"; });
    input->OnDragEnd.AddListener([&](Vec2) { heard += "drag"; });

    Vec2 odo = PixelOf("odo"), button = Canvas::Screen().PixelOf(Robot::At("HomePanel/_raidSelect"));
    struct Case {
        Vec2 from, to;
        std::string heard, motion;
    };
    // Four presses around one limit: 6 pixels of travel make a drag, 4 still make a click. A press
    // that starts on the button gives nothing, and one 150 pixels off the character is a click
    // without a bow. The case with the bow stands last, so its motion cannot be mistaken for an
    // answer to another press.
    for (const Case& one :
         {Case{button, odo, "", ""}, Case{odo - Vec2(6, 0), odo, "drag", ""},
          Case{odo - Vec2(0, 150), odo - Vec2(0, 150), "click", ""}, Case{odo - Vec2(4, 0), odo, "click", "Bow"}}) {
        Press(one.from, one.to);
        // The exchange empties `heard`, so each case is compared with its own sounds alone.
        EXPECT_EQ(std::exchange(heard, {}), one.heard);
        EXPECT_EQ(MotionOf("odo"), one.motion);
    }
}

TEST_F(HomeStateTest, ASecondFingerDoesNotPullTheWorldToAndFro) {
    EnterWith({"odo"});
    std::set<float> drawnTo;
    auto* input = ServiceLocator::Get<MacroInputManager>();
    input->OnDrag.AddListener([&](Vec2 point) { drawnTo.insert(point.x); });
    // Ends are stored with the sign turned, so one set holds both kinds. With the first finger at
    // x = 300, a drag to 320 gives 320 and its end gives -320; a point pulled towards the second
    // finger would add other numbers.
    input->OnDragEnd.AddListener([&](Vec2 point) { drawnTo.insert(-point.x); });
    const Vec2 first = PixelOf("odo") - Vec2(0, 150), second = first + Vec2(200, 0);
    Input::TouchDown(1, first);
    Robot::Run(0.05f);
    Input::TouchDown(2, second);
    Robot::Run(0.05f);
    Input::TouchUp(2, second);
    Robot::Run(0.05f);
    EXPECT_EQ(drawnTo, std::set<float>{});
    Input::TouchMove(1, first + Vec2(20, 0));
    Robot::Run(0.05f);
    Input::TouchUp(1, first + Vec2(20, 0));
    Robot::Run(0.05f);
    EXPECT_EQ(drawnTo, (std::set{first.x + 20, -first.x - 20}));
}

TEST_F(HomeStateTest, OnADenserScreenATapMayWanderMorePixels) {
    Device::ScreenShape screen = Device::Screen();
    // The reach is not simply proportional: from 480 to 120 dpi the density falls to a quarter,
    // but the reach falls from 15 to 5 pixels, a third.
    for (auto [dpi, reach] : {std::pair(480.f, 15.f), {120.f, 5.f}}) {
        screen.Dpi = dpi;
        Device::SetScreen(screen);
        EnterHome();
        EXPECT_EQ(Pointers::TapReach(), reach);
    }
}

TEST_F(HomeStateTest, AboutEveryFourthTapIsAnsweredInWords) {
    EnterWith({"odo"});
    std::map<std::string, int> tags;
    Speech->OnConversationStart.AddListener([&](auto& conversation) { tags[conversation.Data->_tag]++; });
    for (int i = 0; i < 800; i++) {
        Who("odo").OnTap();
        // Ends the talk at once, so that the next tap doesn't find one still running.
        Speech->EndCurrentConversation();
    }
    // The three middles add up to 200 of 800 taps, one in four. The margins leave room for chance:
    // at 140 in 800 the usual spread is about 11, so 30 is nearly three times that.
    EXPECT_NEAR(tags["HomeTap"], 140, 30);
    EXPECT_NEAR(tags["HomeTapRare"], 50, 20);
    EXPECT_NEAR(tags["HomeTapUltra"], 10, 8);
}
