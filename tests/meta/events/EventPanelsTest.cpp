/*
 * Walks a player through the event screens, the login calendars and the pass in a whole client,
 * with a chosen clock and a server whose faults the tests script. SetUp starts the game on one day
 * and marks the running events as seen; from there a test enters an event, claims or lets days
 * pass, and checks the screen, the account and the way back home. Robot::Run plays seconds, while
 * PassDays jumps past midnight. Account changes go to the server first and reach the client by a
 * refresh.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "item_sources/EventBattleDeepLinkItem.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/events/DailyAchievementEventSideTab.h"
#include "meta/home/PopupManager.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/CraftItemData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/start/ClientTest.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

static constexpr double SATURDAY = 1'770'458'400;  // 7 February 2026, in the morning: a market, and all that runs for months
static constexpr const char* CLAIM_GIFT = "/api/event/claimloginreward";

/// The screens of all events that run at home, under a finger.
struct EventPanelsTest : ClientTest {
    void SetUp() override {
        // Set before Launch, so that the client starts on this day and finds the same events
        // running each time.
        Clock::Set(SATURDAY);
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Change([](UserAccount& account) { account.AccountProgress.Edit().AccountLevel = 10; });
        for (const ScheduledEventData* event : ClientScheduledEventUtility::RunningEvents())
            ServiceLocator::Get<AccountManager>()->SaveEventViewed(event->_guid);  // else they come by themselves
    }
    // panel may be a path down to a button, which then has to be shown as well. A failed ASSERT
    // leaves this helper, and the test that called it goes on.
    static void Enter(const std::string& event, const std::string& panel) {
        Screens::OneEvent(Records().Get<ScheduledEventData>(event));
        ASSERT_TRUE(WaitFor(panel)) << Player::Sees();
        Robot::Run(1);
    }
    static bool IsOpen(const std::string& panel) {
        // The name has to belong to a class, as the result of Find is dereferenced.
        return ServiceLocator::Get<UIManager>()->Get(*Class::Find(panel))->State() == PanelState::Open;
    }
    // Lands one second after a midnight, counted from the day the clock is on, so calls add up:
    // PassDays(1) twice ends on the second day from the start.
    static void PassDays(int days) { Clock::Set(UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today().AddDays(days)) + 1); }
    // Reads the client's account and throws if the event is not active there. Look it up again
    // after a refresh instead of keeping the reference, which points into the account.
    static const UserEvent& FindEvent(const std::string& id) {
        for (const auto& event : Account().EventInfo->ActiveEvents)
            if (event->EventId == id)
                return *event;
        throw std::out_of_range(id);
    }
    static const ConsecutiveLoginUserEvent& Calendar(const std::string& id) {
        // A cast to a reference throws std::bad_cast if the event is of another kind, so a wrong
        // id cannot pass unnoticed.
        return dynamic_cast<const ConsecutiveLoginUserEvent&>(FindEvent(id));
    }
    void TakeRewards() {
        ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
        ASSERT_TRUE(PlayUntil([] { return !Robot::Find("RewardPanel"); }));
        Robot::Run(1);
    }
    void Change(const std::function<void(UserAccount&)>& change) {
        ChangeOnServer(Account().Id, change);
        Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
        Robot::Run(0.5f);
    }
    // Works on the account passed in, so it is called from within Change. Progress has one entry,
    // the target of the first goal.
    static void Finish(UserAccount& account, const std::string& quest) {
        Achievement& own = account.AchievementInfo.Edit().Achievements[quest];
        own.AchievementId = quest;
        own.Progress = {AchievementUtility::GetGoalTarget(account, Records().Get<AchievementData>(quest), 0)};
        own.State = AchievementState::ReadyToCollect;
    }
};

TEST_F(EventPanelsTest, AGiftFromTheListLeadsBackToTheListInOneStep) {
    Change([](UserAccount& account) {
        account.FeatureUnlocks.Edit()[Records().Get<FeatureUnlockGlobalsData>()->_events._guid] = true;
    });
    ASSERT_TRUE(WaitFor("HomePanel/_events/_button"));
    Robot::Tap("HomePanel/_events/_button");
    ASSERT_TRUE(WaitFor("EventsPanel/_backButton"));
    for (const auto& [event, panel] :
         {std::pair{"housewarming", "EventLoginRewardsPanel"}, {"almanac", "DailyLoginRewardPanel"}}) {
        SCOPED_TRACE(event);
        Enter(event, std::string(panel) + "/_rewardItems/_claimButton");
        const Widget* timeLeft = Robot::Find(std::string(panel) + "/_timerText");
        // An event without an end has no timer to show, so its absence is checked as well.
        EXPECT_EQ(timeLeft != nullptr, !Records().Get<ScheduledEventData>(event)->_isUnlimitedDuration);
        EXPECT_TRUE(!timeLeft || timeLeft->Owner().Get<Text>()->Value().starts_with("Ends in: "));
        // The list is closed while the calendar is open, and yet has to be in front again once the
        // gift is taken.
        Screens::Events.Close(true);
        Robot::Tap(std::string(panel) + "/_rewardItems/_claimButton");
        TakeRewards();
        EXPECT_EQ(Calendar(event).LoginCount, 1);
        EXPECT_TRUE(Robot::CanTap("EventsPanel/_backButton")) << Player::Sees();
        EXPECT_FALSE(IsOpen(panel));
    }
    // One step back from the list must reach home; a second list or calendar left behind would
    // stop it here.
    Robot::PressKey(Key::Escape);
    Robot::Run(1);
    EXPECT_TRUE(Player::IsAtHome()) << Player::Sees();
}

// The first refusal must leave the gift to be claimed, and the slow answer after it must shut both
// buttons while the claim is under way. LoginCount ends at 1: the refusal has counted nothing.
TEST_F(EventPanelsTest, ARefusedGiftCanBeTakenAgainAndTwoTapsTakeOne) {
    Enter("housewarming", "EventLoginRewardsPanel/_rewardItems/_claimButton");
    Servers.Set({.What = Fault::Refused, .Path = CLAIM_GIFT, .Status = 409});
    Robot::Tap("EventLoginRewardsPanel/_rewardItems/_claimButton");
    EXPECT_TRUE(WaitForBox().starts_with("Login Reward Error"));
    ForgetComplaints();
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(1);
    Servers.Set({.What = Fault::Slow, .Path = CLAIM_GIFT, .Seconds = 60});
    Robot::Tap("EventLoginRewardsPanel/_rewardItems/_claimButton");
    EXPECT_FALSE(Robot::CanTap("EventLoginRewardsPanel/_rewardItems/_claimButton"));
    EXPECT_FALSE(Robot::CanTap("EventLoginRewardsPanel/_closeButtons"));
    Servers.Set({});
    TakeRewards();
    EXPECT_EQ(Calendar("housewarming").LoginCount, 1);
    EXPECT_TRUE(Player::IsAtHome()) << Player::Sees();

    Enter("almanac", "DailyLoginRewardPanel/_closeButton");
    Servers.Set({.What = Fault::Refused, .Path = CLAIM_GIFT, .Status = 409});
    // Closing the almanac sends the claim too, as the error that follows shows.
    Robot::Tap("DailyLoginRewardPanel/_closeButton");
    EXPECT_TRUE(WaitForBox().starts_with("Login Reward Error"));
    ForgetComplaints();
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(1);
    EXPECT_TRUE(Player::IsAtHome()) << "a refusal keeps nobody from closing it";
}

// The gift is booked on the server although its answer is lost, as LoginCount shows after the
// player gives up on the retry. The button has to vanish from the screen that is still open, or he
// would claim a second time.
TEST_F(EventPanelsTest, AGiftWhoseAnswerWasLostIsNotOfferedAgain) {
    for (const auto& [event, panel, back] : {std::tuple{"housewarming", "EventLoginRewardsPanel", "_closeButtons"},
                                             {"almanac", "DailyLoginRewardPanel", "_closeButton"}}) {
        SCOPED_TRACE(event);
        const std::string gift = std::string(panel) + "/_rewardItems/_claimButton";
        Enter(event, gift);
        Servers.Set({.What = Fault::CutLine, .Path = CLAIM_GIFT, .Times = 1});
        Robot::Tap(gift);
        ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
        Robot::PressKey(Key::Escape);
        EXPECT_EQ(WaitForBox(), "Login Reward Error | The connection was lost.");
        Robot::Tap("MessageBoxPanel/_okButton");
        ASSERT_TRUE(WaitUntil([&] { return Calendar(event).LoginCount == 1; }));
        Robot::Run(1);
        EXPECT_FALSE(Robot::Find(gift));
        ForgetComplaints();
        Robot::PressKey(Key::Escape);
        Robot::Run(1);
        EXPECT_TRUE(Player::IsAtHome()) << Player::Sees();
    }
}

TEST_F(EventPanelsTest, MidnightOpensTheNextDayAndTheEndOfAnEventClosesItsScreen) {
    Enter("housewarming", "EventLoginRewardsPanel/_rewardItems/_claimButton");
    Robot::Tap("EventLoginRewardsPanel/_rewardItems/_claimButton");
    TakeRewards();
    Enter("housewarming", "EventLoginRewardsPanel/_closeButtons");
    EXPECT_FALSE(Robot::Find("EventLoginRewardsPanel/_rewardItems/_claimButton"));
    // The screen stays open over midnight and has to offer the next gift without being entered
    // again.
    PassDays(1);
    EXPECT_TRUE(WaitFor("EventLoginRewardsPanel/_rewardItems/_claimButton"));
    Robot::Tap("EventLoginRewardsPanel/_closeButtons");

    Enter("brannocs-list", "DailyAchievementEventPanel/_closeButton");
    // Counts the tabs that still show a lock: 5 at first and 4 a day later, as midnight opens one
    // more.
    auto locked = [] {
        const auto locks = Robot::At("DailyAchievementEventPanel/_tabsContent").Owner().GetAllInChildren<Widget>();
        return std::ranges::count_if(locks, [](const Widget* lock) { return lock->Owner().Name() == "_lockGroup"; });
    };
    EXPECT_EQ(locked(), 5);
    PassDays(1);
    EXPECT_TRUE(WaitUntil([&] { return locked() == 4; }));
    PassDays(20);
    EXPECT_TRUE(WaitUntil([] { return !IsOpen("DailyAchievementEventPanel"); }));
}

TEST_F(EventPanelsTest, TheMarketClosesAtMidnightAndItsLastRewardBearsARefusal) {
    Enter("market-day", "AchievementEventPanel/_closeButtons");
    // This button collects the reward for the whole event, so it is disabled until market-all is
    // ready.
    EXPECT_FALSE(Robot::At<Button>("AchievementEventPanel/_adButton").Interactable());
    Change([](UserAccount& account) { Finish(account, "market-all"); });
    Servers.Set({.What = Fault::Refused, .Path = "/api/achievement/collectachievement", .Status = 409});
    Robot::Tap("AchievementEventPanel/_adButton");
    EXPECT_TRUE(WaitForBox().starts_with("Achievement Collect Error"));
    ForgetComplaints();
    Servers.Set({});
    Robot::Tap("MessageBoxPanel/_okButton");
    Enter("market-day", "AchievementEventPanel/_adButton");
    Servers.Set({.What = Fault::Slow, .Path = "/api/achievement/collectachievement", .Seconds = 60});
    // Forgetting what was seen and allowing offers invites other events to pop up while the claim
    // is under way; the reward has to come first.
    ServiceLocator::Get<AccountManager>()->UserPrefs()->EventsViewed.clear();
    PopupManager::MakesOffers = true;
    Robot::Tap("AchievementEventPanel/_adButton");
    Robot::Run(1);
    EXPECT_FALSE(IsOpen("EventLoginRewardsPanel")) << "another feast, before the reward";
    PopupManager::MakesOffers = false;
    Servers.Set({});
    TakeRewards();
    EXPECT_TRUE(Player::IsAtHome()) << Player::Sees();

    Enter("market-day", "AchievementEventPanel/_closeButtons");
    // Midnight ends the market, and its open screen has to close with the reset message.
    PassDays(1);
    EXPECT_EQ(WaitForBox(), "Daily Reset | Daily Achievements have been reset.");
    EXPECT_FALSE(IsOpen("AchievementEventPanel"));
}

TEST_F(EventPanelsTest, ThePassPaysSellsItsNextLevelAndEndsBeforeThePlayersEyes) {
    Change([](UserAccount& account) {
        // A level takes 100 chalk: 110 make one level and leave the 10 of 100 shown below.
        account.Currencies.Edit().Items["chalk"] = 110;
        account.Currencies.Edit().Items["gems"] = 1000;
        Finish(account, "place-01");
    });
    Robot::Tap("HomePanel/_battlePass");
    ASSERT_TRUE(WaitFor("BattlePassPanel/_standardPrize/_claimButton"));
    EXPECT_FALSE(Robot::Find("BattlePassPanel/_paidPrize/_claimButton"));
    EXPECT_TRUE(Robot::Find("BattlePassPanel/_xpMissionsToggleNewQuestBadge"));
    EXPECT_EQ(TextAt("BattlePassPanel/_currentXPProgressNumbers"), "10/100XP");
    Robot::Run(1);
    Robot::Tap("BattlePassPanel/_standardPrize/_claimButton");
    TakeRewards();
    EXPECT_TRUE(Robot::CanTap("BattlePassPanel/_quickUnlockPuchaseButton")) << "the screen stays";
    Robot::Tap("BattlePassPanel/_quickUnlockPuchaseButton");
    Robot::Run(1);
    Robot::PressKey(Key::Escape);
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("BattlePassPanel/_targetLevel"));
    Robot::Tap("BattlePassPanel/_quickUnlockPuchaseButton");
    Robot::Run(1);
    EXPECT_EQ(TextAt("BattlePassPanel/_targetLevel"), "Level 2");
    Robot::Tap("BattlePassPanel/_purchaseLevelButton");
    // The purchase fills up the missing 90 for 30 gems: 110 becomes 200, and 1000 becomes 970.
    ASSERT_TRUE(WaitUntil([] { return Account().Currencies->Items.Get("chalk") == 200; }));
    EXPECT_EQ(Account().Currencies->Items.Get("gems"), 970);
    PlayUntil([] { return !Robot::Find("RewardPanel"); });
    Robot::Run(1);

    Robot::Tap("BattlePassPanel/_xpMissionsToggle");
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("BattlePassPanel/_xpMissionsToggleNewQuestBadge"));
    EXPECT_TRUE(Robot::Find("BattlePassPanel/_storeButton")) << "the last two errands are for who has the pass";
    EXPECT_FALSE(Robot::Find("BattlePassPanel/_collectAllButton"));
    // Five seconds before a midnight, and the two seconds played do not cross it, so the pass has
    // to be open still.
    Clock::Set(1'772'323'200 - 5);
    Robot::Run(2);
    EXPECT_TRUE(IsOpen("BattlePassPanel"));
    PassDays(29);  // the 29th of March
    EXPECT_TRUE(WaitUntil([] { return !IsOpen("BattlePassPanel"); }));
    EXPECT_TRUE(WaitUntil([] { return !Robot::Find("HomePanel/_battlePass"); })) << "a door that leads nowhere";
}

TEST_F(EventPanelsTest, NobodyClaimsWhatTheNewDayHasPaidAlready) {
    const std::string errand = FindEvent("regulars-table").ActiveRepeatableAchievements.front();
    Change([&](UserAccount& account) { Finish(account, errand); });
    Robot::Tap("HomePanel/_battlePass");
    ASSERT_TRUE(WaitFor("BattlePassPanel/_xpMissionsToggle"));
    Robot::Run(1);
    Robot::Tap("BattlePassPanel/_xpMissionsToggle");
    Robot::Run(1);
    // Finds a claim that a finger could hit: enabled and within reach on the screen. The return
    // type is written out because the two returns differ in type.
    auto claim = []() -> const Widget* {
        for (const Button* button : Robot::At("BattlePassPanel").Owner().GetAllInChildren<Button>())
            if (const Widget& widget = *button->Owner().Get<Widget>();
                widget.Owner().Name() == "_claimButton" && button->Interactable() && Canvas::Screen().CanReach(widget))
                return &widget;
        return nullptr;
    };
    ASSERT_TRUE(claim());
    // The place is kept in pixels, because after midnight the button may be gone while the finger
    // still comes down there.
    const Vec2 finger = Canvas::Screen().PixelOf(*claim());
    // Holds back the answers of the whole API, so the tap falls between midnight and the arrival
    // of the new account.
    Servers.Set({.What = Fault::Slow, .Path = "/api/", .Seconds = 60});
    PassDays(1);
    Robot::Run(0.5f);
    // A swipe from a point to itself is a tap that asks for no widget.
    Robot::Swipe(finger, finger, 0);
    Robot::Run(0.5f);
    Servers.Set({});
    Robot::Run(5);
    EXPECT_FALSE(Robot::Find("MessageBoxPanel") || claim());
}

TEST_F(EventPanelsTest, WhoComesBackFromTheShopFindsAFeastAsItIsNow) {
    // The shop is awaited twice: what happens meanwhile, even the end of an event, must not throw
    // the player out of it before he presses Escape.
    auto visitShop = [](const std::function<void()>& meanwhile) {
        Screens::Store();
        ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton")) << Player::Sees();
        meanwhile();
        ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton")) << Player::Sees();
        Robot::PressKey(Key::Escape);
        Robot::Run(1);
    };
    Canvas::Screen().SetPixels(1600, 720);  // where the lists are longer than their place
    for (const auto& [event, panel, errand] : {std::tuple{"market-day", "AchievementEventPanel", "market-round"},
                                               {"brannocs-list", "DailyAchievementEventPanel", "list-breakfast"}}) {
        SCOPED_TRACE(event);
        Enter(event, panel);
        // The reference is held across the visit, so this relies on the panel keeping its list and
        // compares the position of the same object.
        auto& list = *Robot::At(panel).Owner().GetAllInChildren<AchievementItem>().back()->Owner().GetInParents<Scroll>();
        list.SetPosition(1);
        const float place = list.Position();
        visitShop([&] { Change([&](UserAccount& account) { Finish(account, errand); }); });
        EXPECT_EQ(Robot::At(panel).Owner().GetInChildren<AchievementItem>()->AchievementData()->_guid, errand);
        EXPECT_EQ(list.Position(), place);
        Robot::PressKey(Key::Escape);
        EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();
    }
    Screens::BattlePass();
    ASSERT_TRUE(WaitFor("BattlePassPanel/_xpMissionsToggle"));
    Robot::Tap("BattlePassPanel/_xpMissionsToggle");
    visitShop([] {});
    EXPECT_TRUE(Robot::Find("BattlePassPanel/_dailyQuestObject")) << "at the errands, from where he went";
    Robot::PressKey(Key::Escape);
    EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();

    Enter("market-day", "AchievementEventPanel");
    // Two days on, the market is over, so Escape from the shop has to lead home and not to its
    // screen.
    visitShop([] { PassDays(2), Robot::Run(3); });
    EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << "it is over; " << Player::Sees();
}

TEST_F(EventPanelsTest, WhoFollowsASourceToTheFeastThatHeIsAtGoesBackOnce) {
    PassDays(4);
    Change([](UserAccount& account) {
        account.FeatureUnlocks.Edit()[Records().Get<FeatureUnlockGlobalsData>()->_events._guid] = true;
    });
    Enter("mimic-market", "BattleSequenceEventPanel/_backButton");
    Screens::ItemSources(LootData(LootType::CraftItem, 1, Records().Get<CraftItemData>("barrow-amber")), nullptr, true);
    Robot::Run(1);
    Canvas::Screen().Owner().GetInChildren<EventBattleDeepLinkItem>()->Owner().SetName("stalls");
    // Invokes the click directly, wherever the row lies in the list.
    Robot::At<Button>("stalls/_goButton").OnClick.Invoke();
    Robot::Run(1);
    ASSERT_TRUE(Robot::CanTap("BattleSequenceEventPanel/_backButton")) << Player::Sees();
    // One Escape has to be enough: following the source to the open event must not stack its
    // screen a second time.
    Robot::PressKey(Key::Escape);
    EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();
}

TEST_F(EventPanelsTest, TheRewardForEverythingIsNoErrandOfTheList) {
    // market-day comes first because it ends at midnight, and the second event may move the clock
    // on by days.
    for (const auto& [event, panel] :
         {std::pair{"market-day", "AchievementEventPanel"}, {"brannocs-list", "DailyAchievementEventPanel"}}) {
        const auto* data = Records().Get<ScheduledEventData>(event);
        // With n days, n - 1 midnights open the last one. The tab numbers start at 1, so the last
        // tab carries the number of tabs.
        if (!data->_achievementsByDay.empty())
            PassDays(int(data->_achievementsByDay.size()) - 1);
        Enter(event, std::string(panel) + "/_goButton");
        if (!data->_achievementsByDay.empty()) {
            const auto days = Robot::At(panel).Owner().GetAllInChildren<DailyAchievementEventSideTab>();
            EXPECT_EQ(days.back()->DayNumber(), int(days.size()));
            days.back()->SetSelected();
        }
        const auto rows = Robot::At(panel).Owner().GetAllInChildren<AchievementItem>();
        // Without rows the loop below would pass without checking anything.
        EXPECT_FALSE(rows.empty());
        for (const AchievementItem* row : rows)
            EXPECT_NE(row->AchievementData(), data->_featuredAchievement.Data()) << event;
    }
}
