/*
 * Checks how the UI manager, its panels and the breadcrumb history work together when panels open,
 * close and lead back, and how message boxes, questions and the waiting overlay behave above them.
 * Three small panel classes serve as screens, and the fixture turns the manager's events into a
 * text whose order can be compared. A panel with a motion is Closing for a while before it is
 * Closed, so tests call Robot::Settle where they want the end of it and leave it out where they
 * want the time in between.
 */
#include "engine/device/Device.h"
#include "tests/ui/ScreenTest.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/boxes/WaitingPanel.h"
#include "ui/BreadcrumbManager.h"

// A full screen without motion that counts its initialisations. AllowBreadcrumb lets the way back
// lead to it, and GuildPanel inherits that.
struct TownPanel : Panel {
    OBJECT(TownPanel, Panel)
public:
    void Init() override {
        Panel::Init();
        AllowBreadcrumb = true;
        Inits++;
    }
    int Inits = 0;
};
FIELDS(TownPanel)
struct GuildPanel : TownPanel {
    OBJECT(GuildPanel, TownPanel)
};
FIELDS(GuildPanel)
struct LootPanel : Panel {
    OBJECT(LootPanel, Panel)
public:
    void Init() override {
        Panel::Init();
        // A panel with a canvas is disabled when it closes, while its object stays active.
        PanelCanvas = Owner().Get<Widget>();
    }
};
FIELDS(LootPanel)

struct PanelTest : ScreenTest {
    PanelTest() {
        // The town has no motion and is Closed at once; the guild and the loot panel take time to
        // go. _closeAllExempt keeps the guild open when CloseAll runs.
        Templates::Add("TownPanel.xml",
                       R"(<Box class="TownPanel" _panelType="FullScreen" frame="veil"><Text text="Town"/></Box>)");
        Templates::Add(
            "GuildPanel.xml",
            R"(<Box class="GuildPanel" _panelType="FullScreen" _closeAllExempt="yes"><Box class="Button BackKey" frame="veil" size="300" motion="popup"/></Box>)");
        Templates::Add("LootPanel.xml", R"(<Box class="LootPanel" frame="veil" motion="fade"><Scroll size="300"/></Box>)");
        _ui = Make({"LootPanel", "TownPanel", "GuildPanel", "MessageBoxPanel", "ConfirmYesNoPanel", "WaitingPanel"});
        _history = ServiceLocator::Get<BreadcrumbManager>();
        _ui->OnPanelOpened.AddListener([this](Panel* panel) { _log += "+" + panel->Owner().Name() + " "; });
        // The event comes as closing begins, not when the motion ends. So "~" marks a panel that
        // is still moving out, and "-" one that was closed on the spot.
        _ui->OnPanelClosed.AddListener(
            [this](Panel* panel) { _log += (panel->State() == PanelState::Closing ? "~" : "-") + panel->Owner().Name() + " "; });
        _ui->OnHudVisible.AddListener([this] { _log += "hud "; });
    }
    std::string Log() { return std::exchange(_log, {}); }

    UIManager* _ui;
    BreadcrumbManager* _history;
    std::string _log;
};

TEST_F(PanelTest, OpensAndClosesWithAndWithoutMotion) {
    auto* town = _ui->Open<TownPanel>();
    _ui->Open<TownPanel>();
    EXPECT_EQ(town->Inits, 1);
    auto* box = _ui->Open<MessageBoxPanel>();
    Robot::Settle();
    box->Close(false);  // still over a full screen
    EXPECT_EQ(Log(), "+TownPanel +MessageBoxPanel ~MessageBoxPanel ");
    EXPECT_EQ(box->State(), PanelState::Closing);
    // Opened and closed again in the middle of its fading. Neither adds to the log that is
    // compared further down.
    box->Open();
    box->Close(false);
    EXPECT_EQ(box->State(), PanelState::Closing);
    Robot::Settle();
    EXPECT_EQ(box->State(), PanelState::Closed);
    EXPECT_FALSE(box->Active());
    town->Close(false);
    // The town is closed already, so this must do nothing: the log gets no second entry, and no
    // breadcrumb is left although true asks for one.
    town->Close(true);
    auto* guild = _ui->Open<GuildPanel>();
    Robot::Settle();
    EXPECT_EQ(Log(), "-TownPanel +GuildPanel ") << "whoever goes on isn't home in between";
    guild->Close(false);
    Robot::Settle();
    EXPECT_EQ(Log(), "~GuildPanel hud ");
    EXPECT_EQ(_history->PeekNextBreadCrumb(), nullptr);
    // The lookup goes by the exact class. All the panels made here derive from Panel, yet asking
    // for Panel itself throws.
    EXPECT_THROW(_ui->Get<Panel>(), std::out_of_range);
    EXPECT_THROW(_ui->GetPanelFromEnum(UIPanelReference::HomePanel), std::out_of_range);
}

TEST_F(PanelTest, PanelWithACanvasRestsWithoutBeingSwitchedOff) {
    // The second round shows that a panel which has rested in this way can be opened and tapped
    // again.
    for (int opening = 0; opening < 2; opening++) {
        auto* loot = _ui->Open<LootPanel>();
        Robot::Settle();
        EXPECT_TRUE(Robot::CanTap("LootPanel/Scroll"));
        loot->Close(false);
        Robot::Settle();
        EXPECT_EQ(loot->State(), PanelState::Closed);
        EXPECT_TRUE(loot->Active());
        EXPECT_FALSE(loot->Enabled());
        EXPECT_FALSE(Robot::At("LootPanel/Scroll").Enabled());
        EXPECT_FALSE(Robot::CanTap("LootPanel"));
    }
}

TEST_F(PanelTest, BackGoesTheWayThatThePlayerCame) {
    // Close(true) leaves a breadcrumb. The last one left is the first one followed, so the way
    // back is the guild and then the town.
    _ui->Open<TownPanel>()->Close(true);
    _ui->Open<GuildPanel>()->Close(true);
    Robot::Settle();
    auto* box = _ui->Open<MessageBoxPanel>();
    Log();
    box->Back();
    // The panel that Back leads to opens before the one it leaves begins to close, so the player
    // isn't home in between and no "hud" is logged.
    EXPECT_EQ(Log(), "+GuildPanel ~MessageBoxPanel ");
    _ui->Get<GuildPanel>()->Back();
    EXPECT_EQ(Log(), "+TownPanel ~GuildPanel ");
    EXPECT_FALSE(_history->LoadNextBreadcrumb());
    // The history is used up, so Back merely closes the town, and the player is home.
    _ui->Get<TownPanel>()->Back();
    Robot::Settle();
    EXPECT_EQ(Log(), "-TownPanel hud ");

    _ui->Open<TownPanel>();
    _ui->Open<GuildPanel>();
    _ui->CloseAll(true);
    EXPECT_EQ(_ui->Get<TownPanel>()->State(), PanelState::Closed);
    EXPECT_EQ(_ui->Get<GuildPanel>()->State(), PanelState::Open);
    EXPECT_EQ(_history->PeekNextBreadCrumb(), nullptr);
}

TEST_F(PanelTest, TheWayBackMayBeginAtOnceAndLeadToTheSameScreen) {
    auto* guild = _ui->Open<GuildPanel>();
    auto* town = _ui->Get<TownPanel>();
    guild->Close(true);
    _ui->Open(town);
    town->Back();  // to one that is still fading out
    EXPECT_EQ(guild->State(), PanelState::Open);

    // Here the panel to open and the panel to leave are the same. The first Back uses up the
    // breadcrumb and must not close what it has just led to; the second finds no breadcrumb and
    // closes it.
    guild->Close(true);
    Robot::Settle();
    _ui->Open(guild);  // a link has led from it to itself
    guild->Back();
    EXPECT_EQ(guild->State(), PanelState::Open);
    guild->Back();
    Robot::Settle();
    EXPECT_EQ(guild->State(), PanelState::Closed);
}

TEST_F(PanelTest, BackGoesOneStepHoweverOftenItIsPressed) {
    Panel *guild = _ui->Get<GuildPanel>(), *town = _ui->Get<TownPanel>();
    for (bool byKey : {true, false}) {
        _history->Clear();
        // Three breadcrumbs are more than one step uses up, so those left over show how many steps
        // were taken. After two presses and one direct call just one may be gone: two can still be
        // taken, and then there is none.
        for (int entries = 0; entries < 3; entries++)
            _history->AddBreadcrumb(std::make_shared<BreadcrumbPanel>(town));
        _ui->Open(guild);
        Robot::Settle();
        auto& back = Robot::At<Button>("GuildPanel/Box");
        // Both rounds use the same button, so the listener of the first round has to go before it
        // is added again.
        back.OnClick.RemoveAllListeners();
        back.OnClick.AddListener(guild, &Panel::Back);
        for (int presses = 0; presses < 2; presses++)
            byKey ? Robot::PressKey(Key::Escape) : Robot::Tap("GuildPanel/Box");
        EXPECT_EQ(guild->State(), PanelState::Closing) << "or it was too slow to be tapped twice";
        guild->Back();
        Robot::Settle();
        EXPECT_TRUE(_history->TakeNextBreadCrumb() && _history->TakeNextBreadCrumb());
        EXPECT_FALSE(_history->PeekNextBreadCrumb());
    }
}

TEST_F(PanelTest, WhatIsClosingAnswersNeitherAFingerNorTheBackKeyAndLetsNoneThrough) {
    int presses = 0;
    // The button on the town lies behind the guild and would count a touch that gets through. It
    // shares its counter with the guild's own button, and the counter has to stay at zero.
    _ui->Open<TownPanel>()->Owner().Add<Button>()->OnClick.AddListener([&] { presses++; });
    for (bool byKey : {true, false}) {
        auto* guild = _ui->Open<GuildPanel>();
        Robot::Settle();
        Robot::At<Button>("GuildPanel/Box").OnClick.AddListener([&] { presses++; });
        guild->Close(false);
        EXPECT_FALSE(Robot::CanTap("GuildPanel/Box"));
        byKey ? Robot::PressKey(Key::Escape) : Robot::Tap("GuildPanel/Box");
        EXPECT_EQ(guild->State(), PanelState::Closing) << "or it was too slow";
        Robot::Settle();
    }
    EXPECT_EQ(presses, 0);
}

TEST_F(PanelTest, NoMessageVanishesUnread) {
    // There is one message box for all messages, and both later ones reach it on its way out: one
    // from the action of the OK button, the other during the fading. Each must bring the box back
    // and not vanish with it.
    MessageBoxPanel::ShowMessageBoxWithAction("First", "", [] { MessageBoxPanel::ShowMessageBox("From its action", ""); });
    Robot::Settle();
    Robot::Tap("_okButton");
    Robot::Settle();
    EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_header").Value(), "From its action");
    Robot::Tap("_okButton");
    EXPECT_EQ(_ui->Get<MessageBoxPanel>()->State(), PanelState::Closing);
    MessageBoxPanel::ShowMessageBox("While it fades out", "");
    Robot::Settle();
    EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_header").Value(), "While it fades out");
    Robot::Tap("_okButton");
    Robot::Settle();
    EXPECT_EQ(Robot::Find("MessageBoxPanel"), nullptr);
}

TEST_F(PanelTest, LaterMessageTakesThePlaceOfOneThatQuits) {
    // The third argument makes the OK button quit the program. As the box is shared, the next
    // message must clear both that and the extra button.
    MessageBoxPanel::ShowMessageBox("Maintenance", "", true)->ShowDiscord(true);
    EXPECT_TRUE(Robot::Find("_discordButton"));
    MessageBoxPanel::ShowMessageBox("Hello", std::string(4000, 'w'));
    Robot::Settle();
    EXPECT_FALSE(Robot::Find("_discordButton"));
    Robot::Tap("_okButton");  // still on the screen, under so long a text
    Robot::Settle();
    EXPECT_FALSE(Device::IsQuitting());
    MessageBoxPanel::ShowMessageBox("Session Expired", "", true);
    Robot::Settle();
    Robot::Tap("_okButton");
    EXPECT_TRUE(Device::IsQuitting());
}

TEST_F(PanelTest, ClosingAllSparesTheWaitingOverlayAndABoxThatQuits) {
    WaitingGuard waiting;
    // The box of the first round is still open when the second gives it a message that doesn't
    // quit. That must end its exemption, so CloseAll now closes it.
    for (bool quits : {true, false}) {
        auto* box = MessageBoxPanel::ShowMessageBox("Maintenance", "", quits);
        _ui->CloseAll(false);
        EXPECT_EQ(box->State() == PanelState::Open, quits);
    }
    EXPECT_EQ(_ui->Get<WaitingPanel>()->State(), PanelState::Open);
}

TEST_F(PanelTest, TheWaitingOverlayStaysUntilTheLastWaitIsOver) {
    // The optionals let each wait end at a chosen point. The later one ends first, which must
    // leave the overlay open for the other.
    std::optional<WaitingGuard> purchase(std::in_place), refresh(std::in_place);
    refresh.reset();
    EXPECT_EQ(_ui->Get<WaitingPanel>()->State(), PanelState::Open);
    purchase.reset();
    // Checked without settling, as the overlay closes without a motion.
    EXPECT_EQ(_ui->Get<WaitingPanel>()->State(), PanelState::Closed);
}

TEST_F(PanelTest, NobodyIsHomeBeforeTheAnswerThatHeAwaits) {
    auto* town = _ui->Open<TownPanel>();
    std::optional<WaitingGuard> claim(std::in_place);
    town->Close(false);
    Robot::Settle();
    // No full screen is left, but "hud" is missing: the open overlay holds it back until the claim
    // has ended.
    EXPECT_EQ(Log(), "+TownPanel +WaitingPanel -TownPanel ");
    claim.reset();
    Robot::Settle();
    EXPECT_EQ(Log(), "-WaitingPanel hud ");
}

TEST_F(PanelTest, OnlyTheFirstAnswerCounts) {
    std::string answers;
    auto* box = _ui->Open<ConfirmYesNoPanel>();
    box->ShowMessage("Leave", "Sure?", [&](bool yes) { answers += yes ? "yes " : "no "; });
    Robot::Settle();
    Robot::Tap("_noButton");
    // The box is already fading after the first answer, so this one must not reach the callback.
    Robot::Tap("_yesButton");
    Robot::Settle();
    // This callback runs on yes alone. The no that follows adds nothing, and the yes of the next
    // box adds "left ", which makes "no left " in all.
    ConfirmYesNoPanel::ShowConfirmPanel("Leave", "Sure?", [&] { answers += "left "; });
    Robot::Settle();
    Robot::Tap("_noButton");
    Robot::Settle();
    ConfirmYesNoPanel::ShowConfirmPanel("Leave", "Sure?", [&] { answers += "left "; });
    Robot::Settle();
    Robot::Tap("_yesButton");
    Robot::Settle();
    EXPECT_EQ(answers, "no left ");
    EXPECT_EQ(box->State(), PanelState::Closed);
}

TEST_F(PanelTest, ABoxThatHasMoreToAskStaysWhereItIs) {
    ConfirmYesNoPanel::ShowConfirmPanel("Leave", "Sure?", [] { ConfirmYesNoPanel::ShowConfirmPanel("Leave", "Quite?", {}); });
    Robot::Settle();
    Robot::Tap("_yesButton");
    // Nothing settles after the tap, so the second question must be there at once. The animator at
    // 1 shows that the box hasn't started its motion again.
    EXPECT_EQ(Robot::At<Text>("_message").Value(), "Quite?");
    EXPECT_EQ(_ui->Get<ConfirmYesNoPanel>()->State(), PanelState::Open);
    EXPECT_EQ(Robot::At<Animator>("ConfirmYesNoPanel").NormalizedTime(), 1);
}

// Fails after a second of waiting. The guard is a local variable, so the exception destroys it on
// the way out and the overlay goes without a call to close it.
static Task<> AskServer() {
    WaitingGuard waiting;
    co_await Seconds(1);
    throw std::runtime_error("no answer");
}

TEST_F(PanelTest, WaitingOverlayTakesTouchesAndGoesOnEveryWayOut) {
    MessageBoxPanel::ShowMessageBox("Hello", "");
    Start(AskServer());
    // Half a second is within the wait, so the overlay covers the button and the tap throws. One
    // more second leads past the failure.
    Robot::Run(0.5f);
    EXPECT_THROW(Robot::Tap("_okButton"), std::runtime_error);
    Robot::Run(1);
    EXPECT_TRUE(TookError("no answer"));
    Robot::Tap("_okButton");
    Robot::Settle();
    EXPECT_TRUE(_ui->IsHudVisible());
}
