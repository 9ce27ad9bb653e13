/*
 * Checks which tutorial the manager picks, when it shows it and what it does to the screens around
 * it. The fixture clears two stories of conditions and delay, and Offer lists some of them and has
 * the manager look at once. A test then adds conditions, moves between screens or lets time pass,
 * and reads Shown for the window or PointedAt for the arrows. What has been viewed is kept in the
 * account and steers later choices, so the order of steps within a test matters.
 */
#include "tutorials/TutorialManager.h"
#include "account/PrefsWrapper.h"
#include "meta/campaign/CampaignPanelCombo.h"
#include "meta/home/HomePanel.h"
#include "model/story/TutorialData.h"
#include "model/story/TutorialGlobalsData.h"
#include "tests/meta/yard/YardTest.h"
#include "tools/autoplay/Player.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialMessagePanel.h"
#include "tutorials/TutorialNotificationPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/BreadcrumbManager.h"
#include "ui/controls/Lockable.h"
#include "ui/Screens.h"

using When = TutorialConditionType;

/// At home, with two stories that have neither conditions nor a delay and are not listed yet.
struct TutorialManagerTest : YardTest {
    TutorialManagerTest() {
        for (TutorialData* tutorial : {&First, &Second}) {
            tutorial->_conditions.clear();
            tutorial->_delayseconds = 0;
        }
        // Listed without any conditions, First would be due at once, so it can only be the missing
        // login that holds it back. The list is emptied again before entering, so that it does not
        // appear then.
        List({&First});
        EXPECT_FALSE(Manager->GetAvailableTutorial()) << "before the login";
        List({});
        Manager->Initialize();
        EnterWith({});
    }

    void List(const std::vector<TutorialData*>& tutorials) {
        // The list belongs to the shared record, so it is replaced in place. A null tutorial gives
        // an entry without data, which one of the tests needs.
        auto& listed = Records->Get<TutorialGlobalsData>("tutorials")->_tutorials;
        listed.clear();
        for (TutorialData* tutorial : tutorials)
            listed.emplace_back().SetData(tutorial);
    }
    void Offer(const std::vector<TutorialData*>& tutorials) {
        List(tutorials);
        Manager->UpdateTutorial();
    }
    // The state is checked first, so that a tutorial the window still holds after closing does not
    // count as shown.
    const TutorialData* Shown() const { return Window->State() == PanelState::Open ? Window->ActiveTutorial() : nullptr; }
    static TutorialCondition& Require(TutorialData& tutorial, When type) {
        tutorial._conditions.emplace_back()._tutorialConditionType = type;
        // Refers into the list of conditions, so use it before adding another one, which may move
        // them.
        return tutorial._conditions.back();
    }
    static void RequireOpen(TutorialData& tutorial, UIPanelReference panel) {
        Require(tutorial, When::PanelOpen)._panelReference = panel;
        // The panel has to be open and also free: a busy panel fails the condition.
        tutorial._conditions.back()._isNotBusy = true;
    }

    TutorialManager* Manager = ServiceLocator::Get<TutorialManager>();
    StoryDialogWindow* Window = Ui->Get<StoryDialogWindow>();
    TutorialData& First = *Records->Get<TutorialData>("advice-quests");
    TutorialData& Second = *Records->Get<TutorialData>("advice-smithy");
};

TEST_F(TutorialManagerTest, TheLastOneWinsUntilItIsViewedIfItIsShownOnce) {
    // Later entries win over earlier ones, and the empty entry at the end is passed over rather
    // than chosen.
    List({&First, &Second, nullptr});
    EXPECT_EQ(Manager->GetAvailableTutorial(), &Second);
    Account->SaveTutorialView(&Second);
    EXPECT_EQ(Manager->GetAvailableTutorial(), &First);
    // A story that may be shown more than once is available again although it has been viewed.
    Second._onlyShowOnce = false;
    EXPECT_EQ(Manager->GetAvailableTutorial(), &Second);
    EXPECT_THROW(Manager->IsTutorialComplete(nullptr), std::invalid_argument);
}

TEST_F(TutorialManagerTest, Conditions) {
    const auto battle = [&](When type, const char* id) { Require(First, type)._battleDataReference._guid = id; };
    // Since 1500 holds and 1499 does not, the amount is no minimum that the player must reach:
    // asking for less than he has fails. The count of characters behaves alike, with 6 and 5.
    const auto gold = [&](int amount) {
        Require(First, When::CurrencyCheck)._currencyDataReference._guid = "gold";
        First._conditions.back()._currencyAmount = amount;
    };
    const std::pair<Action, bool> cases[] = {
        {[&] { battle(When::BattleNextAvailable, "toll-bridge"); }, true},
        {[&] { battle(When::BattleNextAvailable, "eel-market"); }, false},
        {[&] { battle(When::BattleCompleted, "toll-bridge"); }, false},
        {[&] { battle(When::BattleCompleted, ""); }, false},
        {[&] { gold(1500); }, true},
        {[&] { gold(1499); }, false},
        {[&] { Require(First, When::TotalOwnedCharacters)._totalOwnedCharacters = 6; }, true},
        {[&] { Require(First, When::TotalOwnedCharacters)._totalOwnedCharacters = 5; }, false},
        {[&] { RequireOpen(First, UIPanelReference::HomePanel); }, true},
        {[&] { RequireOpen(First, UIPanelReference::CampaignPanelCombo); }, false},
        {[&] { RequireOpen(First, UIPanelReference::GachaShopPanel); }, false},
        {[&] { RequireOpen(First, UIPanelReference::WeaponQuestPanel); }, false},
        {[&] { Require(First, When::CampaignSelectOpen); }, false}};
    List({&First});
    for (int row = 0; const auto& [require, holds] : cases) {
        First._conditions.clear();
        // Each row is added to a condition that already holds. So a false row shows that one
        // failing condition is enough to rule the tutorial out.
        gold(1500);
        require();
        EXPECT_EQ(Manager->GetAvailableTutorial() != nullptr, holds) << "row " << row++;
    }
    // The condition of the last row is still in place. Opening the menu fulfils it, and the story
    // comes up without a call to UpdateTutorial.
    Ui->Get<HomePanel>()->OpenCampaignSubMenu();
    EXPECT_EQ(Shown(), &First);
}

TEST_F(TutorialManagerTest, AStoryOfTheHomeScreenWaitsUntilThatIsFreeAndThenForItsDelay) {
    RequireOpen(First, UIPanelReference::HomePanel);
    First._delayseconds = 1;
    Panel* box = MessageBoxPanel::ShowMessageBox("In", "the way");
    Offer({&First});
    // Set before the box closes, so there is no moment in between when home is free.
    Ui->Get<HomePanel>()->SetIsBusy(true);
    box->Close(false);
    // Longer than the delay of one second, yet nothing may show: the time spent waiting for a free
    // screen does not count towards the delay.
    Robot::Run(1.1f);
    EXPECT_FALSE(Shown());
    Ui->Get<HomePanel>()->SetIsBusy(false);
    // The delay starts when home is freed: after 0.9 seconds the story is not yet due, and after
    // 1.1 it is shown.
    Robot::Run(0.9f);
    EXPECT_FALSE(Shown());
    Robot::Run(0.2f);
    EXPECT_EQ(Shown(), &First);
}

TEST_F(TutorialManagerTest, AScreenTellsOneStoryAVisit) {
    for (TutorialData* tutorial : {&First, &Second})
        RequireOpen(*tutorial, UIPanelReference::HomePanel);
    Offer({&First, &Second});
    EXPECT_EQ(Shown(), &Second);
    // Second is viewed now, which makes First the next in line. It must still wait, because this
    // visit to home has had its story.
    Window->OnEndStoryWindow();
    Robot::Run(1);
    Manager->UpdateTutorial();
    EXPECT_FALSE(Shown());
    // Leaving for the map and coming back begins a new visit.
    Screens::CampaignMap(nullptr);
    Screens::CampaignMap.Close(false);
    Robot::Run(1);
    EXPECT_EQ(Shown(), &First);
}

TEST_F(TutorialManagerTest, SwitchedOffItClosesTheStoryAndOneThatIsDueTwiceShowsOnce) {
    Offer({&First});
    EXPECT_EQ(Shown(), &First);
    Manager->SetEnableTutorialUpdate(false);
    EXPECT_FALSE(Shown());
    Manager->SetEnableTutorialUpdate(true);
    EXPECT_FALSE(Shown());
    Manager->SetEnableTutorialUpdate(false);
    // Offered while the manager is off, the story is not lost: it comes up once the manager is
    // switched on again.
    Offer({&Second});
    EXPECT_FALSE(Shown());
    Manager->SetEnableTutorialUpdate(true);
    EXPECT_EQ(Shown(), &Second);
}

TEST_F(TutorialManagerTest, AStoryStaysThoughItsOwnWindowMakesAnotherTutorialTheAvailableOne) {
    // Second is last in the list and is shown first. Its own window then gets in the way of its
    // condition and First becomes the available one. As First has no window it is just marked as
    // viewed, and Second has to stay open.
    First._tutorialSpecialCases = {TutorialSpecialCase::NoWindow};
    RequireOpen(Second, UIPanelReference::HomePanel);
    Offer({&First, &Second});
    EXPECT_EQ(Shown(), &Second);
    EXPECT_EQ(Account->UserPrefs()->ViewedTutorials, Texts{First._guid});
}

TEST_F(TutorialManagerTest, ArrowsFollowTheTagsAndGoAtATapIfTheTutorialSaysSoOrWhileTheButtonIsOff) {
    const Texts gate = {"HomePanel/_raidSelect/_button"};
    for (TutorialData* tutorial : {&First, &Second}) {
        tutorial->_tutorialSpecialCases = {TutorialSpecialCase::NoWindow};
        // Otherwise they would be used up once viewed, and the arrows could not be tried again and
        // again.
        tutorial->_onlyShowOnce = false;
    }
    // Tags are compared with their case, so this one finds nothing, while campaign below does. One
    // tag that fits is enough: elsewhere points at nothing and does no harm.
    First._uiElementTags = {"Campaign"};
    Second._uiElementTags = {"elsewhere", "campaign"};
    Offer({&First});
    EXPECT_EQ(Player::PointedAt(), Texts{});
    Offer({&Second});
    // The arrow goes while the button is off and returns with it. The order leaves the button on,
    // as the taps below need it.
    for (bool on : {false, true}) {
        Robot::At<Button>(gate[0]).SetInteractable(on);
        Robot::Run(0.1f);
        EXPECT_EQ(Robot::Find("_raidSelect/_pointyArrowFeature") != nullptr, on);
    }
    // The first tap leaves the arrow standing, which the check at the start of the second round
    // confirms; the second tap takes it away.
    for (bool clears : {false, true}) {
        ASSERT_EQ(Player::PointedAt(), gate);
        EXPECT_TRUE(Robot::Find("_raidSelect/_pointyArrowFeature/TutorialArrow"));
        Second._clearUIElementsOnClick = clears;
        Robot::Tap(gate[0]);
        // The tap opened the map, so it is closed again to bring home back to the front.
        Screens::CampaignMap.Close(false);
    }
    EXPECT_EQ(Player::PointedAt(), Texts{});
    EXPECT_FALSE(Robot::Find("_pointyArrowFeature") || Robot::Find("_shinyComponent") || Shown());
}

TEST_F(TutorialManagerTest, AnArrowShownOnceOutlastsABoxAndGoesWithItsScreen) {
    const Texts gate = {"HomePanel/_raidSelect/_button"};
    auto toTheMapAndBack = [] {
        Screens::CampaignMap(nullptr);
        Screens::CampaignMap.Close(false);
    };
    auto toTheHallAndBack = [this] {  // which is no full screen
        Ui->Get<HomePanel>()->Close(false);
        Robot::Run(0.5f);
        Ui->Open<HomePanel>();
    };
    // Each way of leaving has a story of its own, since one without a window counts as viewed as
    // soon as it has been shown.
    for (auto& [arrow, go] : {std::pair<TutorialData*, Action>(&First, toTheMapAndBack), {&Second, toTheHallAndBack}}) {
        arrow->_tutorialSpecialCases = {TutorialSpecialCase::NoWindow};
        arrow->_uiElementTags = {"campaign"};
        RequireOpen(*arrow, UIPanelReference::HomePanel);
        Offer({arrow});
        ASSERT_EQ(Player::PointedAt(), gate);
        MessageBoxPanel::ShowMessageBox("An offer", "");
        Robot::Run(0.5f);
        Ui->Get<MessageBoxPanel>()->Close(true);
        Robot::Run(0.5f);
        // The box only covered the screen for a while, so the arrow must be back, although its
        // tutorial is viewed by now.
        EXPECT_EQ(Player::PointedAt(), gate);
        go();
        Robot::Run(0.5f);
        // Home is open again here, but it was left in between, and that ends the arrow for good.
        EXPECT_EQ(Player::PointedAt(), Texts{});
    }
}

TEST_F(TutorialManagerTest, OneThatCallsHomeEndsTheWayBackUntilItIsRead) {
    auto* history = ServiceLocator::Get<BreadcrumbManager>();
    Panel* map = Ui->Get<CampaignPanelCombo>();
    // Visits to the map fill the way back, and then one step back is asked for. Whether the map
    // opens tells if that way was still there.
    const auto goBack = [&] {
        for (int entries = 0; entries < 2; entries++) {
            Screens::CampaignMap(nullptr);
            map->Close(true);
        }
        history->LoadNextBreadcrumb();
    };
    First._forceHomeStateAndCloseUI = true;
    // It stays available even after it is viewed, so the way back must open again because the
    // story was read, not because it dropped out of the choice.
    First._onlyShowOnce = false;
    // Switched off, the manager lets the story be due without showing it, which is the state in
    // which going back must be refused.
    Manager->SetEnableTutorialUpdate(false);
    List({&First});
    goBack();
    EXPECT_EQ(map->State(), PanelState::Closed);
    // The entries are gone, not just passed over, so goBack has to make new ones below.
    EXPECT_FALSE(history->PeekNextBreadCrumb());

    Manager->SetEnableTutorialUpdate(true);
    Window->OnEndStoryWindow();
    goBack();
    EXPECT_EQ(map->State(), PanelState::Open);
}

TEST_F(TutorialManagerTest, OneMayKeepTheGuildLocked) {
    First._tutorialSpecialCases = {TutorialSpecialCase::KeepManageCharactersPanelLocked};
    const auto locks = Ui->Get<HomePanel>()->Owner().GetAllInChildren<Lockable>(true);
    const Lockable* guild = *std::ranges::find(locks, "_manageHeroes", [](auto* lock) { return lock->Owner().Name(); });
    for (TutorialData* tutorial : {&First, &Second}) {
        List({tutorial});
        // The lock is worked out afresh from the tutorial that is available at this moment, so
        // changing the list and updating is enough. Second lacks the special case and shows that
        // the lock comes off again.
        Ui->Get<HomePanel>()->UpdateVisuals();
        EXPECT_EQ(guild->IsLocked(), tutorial == &First);
    }
}

TEST_F(TutorialManagerTest, ThePlainBoxStandsWhereItIsToldAndMarksNothing) {
    First._alignment = TutorialAlignment::Right;
    auto* box = Ui->Open<TutorialMessagePanel>();
    box->Init(&First);
    // The header is looked up under the right-hand layout, so this fails if another one is used.
    EXPECT_EQ(Robot::At<Text>("TutorialMessagePanel/_rightAlignment/_header").Value(), First._header);
    EXPECT_FALSE(Robot::Find("TutorialMessagePanel/_backButton"));
    Robot::Tap("TutorialMessagePanel/_nextButton");
    // The way back appears only after the first page.
    EXPECT_TRUE(Robot::Find("TutorialMessagePanel/_backButton"));
    Robot::Tap("TutorialMessagePanel/_okButton");
    EXPECT_TRUE(box->AlreadyViewed());
    // The box itself knows that it was read to the end, but the account is told nothing, so the
    // tutorial can still be offered.
    EXPECT_EQ(Account->UserPrefs()->ViewedTutorials, Texts{});
}
