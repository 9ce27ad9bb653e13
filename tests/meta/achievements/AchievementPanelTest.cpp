/*
 * Plays the quest screens in a whole client against a test server and checks what a player sees
 * when goals are reached, claimed, refused or reset. A test usually writes progress into the
 * server's account, lets the client fetch it, opens a screen and taps as a finger would, then
 * compares rows, badges and the state of the account. Faults are scripted on the server before the
 * tap they are meant for. Client and server hold separate copies of the account, so a change made
 * on the server alone is unseen on the screen until the next refresh.
 */
#include "meta/achievements/AchievementPanel.h"
#include "account/AccountManager.h"
#include "battle/session/BattleBridgeState.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Json.h"
#include "item_sources/GenericFeatureDeeplinkItem.h"
#include "meta/achievements/AchievementChSwapPanel.h"
#include "meta/achievements/AchievementItem.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/RewardDetailsPanel.h"
#include "tests/start/ClientTest.h"
#include "ui/goals/ClientAchievementUtility.h"
#include "ui/Screens.h"
#include "ui/toasts/ToastPanel.h"
#include "ui/UIManager.h"

static constexpr const char* COLLECT = "/api/achievement/collectachievement";

/// The whole client at home, with the quests unlocked.
struct AchievementPanelTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Change([](UserAccount& account) {
            account.FeatureUnlocks.Edit()[Records().Get<FeatureUnlockGlobalsData>()->_achievements._guid] = true;
        });
    }
    // Waits for the refresh, so that the client has the server's account when this returns. A test
    // that wants the two to differ calls ChangeOnServer directly.
    void Change(const std::function<void(UserAccount&)>& change) {
        ChangeOnServer(Account().Id, change);
        Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    }
    // Progress gets one entry, the full target of the first goal (index 0), so the record agrees
    // with a state of ready or claimed. The id is set as well, since the entry may be new.
    void Reach(const std::vector<std::string>& ids, AchievementState state = AchievementState::ReadyToCollect) {
        Change([&](UserAccount& account) {
            for (const std::string& id : ids) {
                Achievement& record = account.AchievementInfo.Edit().Achievements[id];
                record.AchievementId = id;
                record.Progress = {AchievementUtility::GetGoalTarget(account, Records().Get<AchievementData>(id), 0)};
                record.State = state;
            }
        });
    }
    static std::vector<std::string> Chapter(size_t index) {
        std::vector<std::string> ids;
        for (const auto& quest : Records().Get<MainQuestGlobalsData>()->_mainQuestLines.at(index)._achievements.list)
            ids.push_back(quest._guid);
        return ids;
    }
    template <class P> static bool IsOpen() { return ServiceLocator::Get<UIManager>()->Get<P>()->State() == PanelState::Open; }
    static void Open(AchievementCategory category) {
        Screens::Achievements(category);
        Robot::Run(0.5f);
    }
    // Searches the panel afresh on each call, so a test sees the order as it is at that moment.
    static std::vector<AchievementItem*> Rows() {
        return Robot::At("AchievementPanel").Owner().GetAllInChildren<AchievementItem>();
    }
    static Button& ClaimOf(const AchievementItem* row) {
        // true also finds hidden buttons. A claimed row hides its claim, and the tests ask such a
        // row whether its button is active instead of getting the exception below.
        for (Button* button : row->Owner().GetAllInChildren<Button>(true))
            if (button->Owner().Name() == "_claimButton")
                return *button;
        throw std::logic_error("a row without a claim");
    }
    static AchievementState StateOf(const std::string& id) { return AchievementUtility::StateOf(Account(), id); }
    // A failed ASSERT in here ends this helper and not the test that called it. The tap is tried
    // again on each poll, because the button may not be reachable yet when it first appears.
    static void TakeRewards() {
        ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box"));
        ASSERT_TRUE(WaitUntil([] {
            if (Robot::CanTap("RewardPanel/_closeButton/Box"))
                Robot::Tap("RewardPanel/_closeButton/Box");
            return !Robot::Find("RewardPanel");
        }));
    }
};

TEST_F(AchievementPanelTest, ADeedInBattleRaisesToastBadgeAndRowAndItsClaimPaysOnce) {
    const std::vector<Shared<Character>> heroes(Account().Characters->begin(), Account().Characters->begin() + 3);
    ServiceLocator::Get<GameStateManager>()->GetState<BattleBridgeState>()->LoadBattle(
        Records().Get<BattleData>("toll-bridge"), heroes, {.PlayerComp = {heroes}, .MainTank = heroes[0]});
    // Each poll kills whichever enemies are alive, so those that join later fall too, until the
    // toast for the quest appears.
    ASSERT_TRUE(PlayUntil([] {
        for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
            if (!unit->PlayerControlled && unit->IsAlive())
                unit->Die();
        return Robot::Find("ToastPanel/_achievementCategory");
    }));
    EXPECT_EQ(TextAt("ToastPanel/_achievementCategory"), "Main Quest");
    ASSERT_TRUE(PlayUntilHome());

    ASSERT_TRUE(WaitFor("HomePanel_MQBubble/_claimButton"));
    Robot::Tap("HomePanel_MQBubble/_claimButton");
    Robot::Run(0.5f);
    EXPECT_TRUE(Robot::Find("_mainQuestAchievementsBadge"));
    ASSERT_EQ(Rows().at(0)->AchievementData()->_guid, "open-the-road");
    // Counts the updates that reach the client; two clicks with no frame between them have to end
    // in one.
    int sent = 0;
    ServiceLocator::Get<AccountManager>()->OnAchievementsUpdated.AddListener([&] { sent++; });
    const std::string before = ToJson(Account());
    const Ref<Button> claim = &ClaimOf(Rows()[0]);
    claim->OnPointerClick({});
    claim->OnPointerClick({});
    TakeRewards();
    EXPECT_EQ(sent, 1);
    EXPECT_NE(ToJson(Account()), before);
    // The same quest stood in row 0 before the claim: once claimed, it sinks to the end and loses
    // its button.
    EXPECT_EQ(Rows().back()->AchievementData()->_guid, "open-the-road");
    EXPECT_FALSE(ClaimOf(Rows().back()).Active());
    EXPECT_FALSE(Robot::Find("_mainQuestAchievementsBadge"));
}

// The server carries out the claim and its answer is lost on the way back, so the client learns of
// the payment from a later refresh. Giving up on the retry must not bring the claim back, since
// the goal is paid already.
TEST_F(AchievementPanelTest, AClaimWhoseAnswerWasLostIsNotOfferedAgain) {
    Reach({Chapter(0)[0]});
    Open(AchievementCategory::MainQuest);
    Servers.Set({.What = Fault::CutLine, .Path = COLLECT, .Times = 1});
    ClaimOf(Rows()[0]).OnPointerClick({});
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    EXPECT_EQ(WaitForBox(), "Achievement Collect Error | The connection was lost.");
    ASSERT_TRUE(WaitUntil([] { return StateOf(Chapter(0)[0]) == AchievementState::Claimed; }));
    Robot::Run(0.5f);
    for (const AchievementItem* row : Rows())
        EXPECT_FALSE(ClaimOf(row).Active() && ClaimOf(row).Interactable()) << row->AchievementData()->_guid;
    ForgetComplaints();
}

TEST_F(AchievementPanelTest, WhoComesBackFromTheShopFindsTheSameTabAsItIsNow) {
    for (AchievementCategory tab : {AchievementCategory::Daily, AchievementCategory::MainQuest}) {
        Open(tab);
        const std::string last = Rows().back()->AchievementData()->_guid;
        Screens::Store();
        ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton")) << Player::Sees();
        Reach({last});
        Robot::Settle();
        Robot::PressKey(Key::Escape);
        ASSERT_TRUE(WaitFor("AchievementPanel/_backButton")) << Player::Sees();
        const auto rows = Rows();
        // Looked up by id, because a row that is ready may have moved up from the end.
        const auto row = std::ranges::find(rows, last, [](const AchievementItem* row) { return row->AchievementData()->_guid; });
        ASSERT_NE(row, rows.end());
        EXPECT_TRUE(ClaimOf(*row).Interactable());
    }
}

// Tries to end a chapter twice: first with a claim the server refuses, which must leave the button
// usable, then with one that is paid, which brings the swap panel and the next chapter.
TEST_F(AchievementPanelTest, OnlyAClaimThatSucceedsEndsAChapter) {
    std::vector<std::string> quests = Chapter(0);
    const std::string last = ListUtility::TakeLast(quests);
    Reach(quests, AchievementState::Claimed);
    Reach({last});
    Open(AchievementCategory::MainQuest);
    EXPECT_EQ(TextAt("_chapterTitle"), "Chapter I");

    // Taken from the server alone: the client still offers the claim, and the server has nothing
    // to pay for it.
    ChangeOnServer(Account().Id, [&](UserAccount& account) { account.AchievementInfo.Edit().Achievements.Remove(last); });
    ClaimOf(Rows()[0]).OnPointerClick({});
    EXPECT_TRUE(WaitForBox().starts_with("Achievement Collect Error"));
    ForgetComplaints();
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(0.5f);
    ASSERT_TRUE(ClaimOf(Rows()[0]).Interactable());

    Reach({last});
    ClaimOf(Rows()[0]).OnPointerClick({});
    TakeRewards();
    EXPECT_TRUE(IsOpen<AchievementChSwapPanel>());
    ASSERT_TRUE(WaitUntil([] { return !Robot::Find("AchievementChSwapPanel"); }));
    EXPECT_EQ(TextAt("_chapterTitle"), "Chapter II");

    // Starts at 1 because the steps above have claimed chapter 0 already.
    for (size_t chapter = 1; chapter < Records().Get<MainQuestGlobalsData>()->_mainQuestLines.size(); chapter++)
        Reach(Chapter(chapter), AchievementState::Claimed);
    Open(AchievementCategory::MainQuest);
    EXPECT_EQ(TextAt("_chapterTitle"), "Current Main Quests Completed!");
    EXPECT_TRUE(Rows().empty());
    EXPECT_FALSE(Robot::Find("_bossListOjectList"));
}

TEST_F(AchievementPanelTest, TheFeastsErrandIsListedWhileAFeastHasBattlesAndLeadsThere) {
    auto* errand = Records().Get<AchievementData>("nobody-dances-alone");
    // Opens the tab again for each question, so the answer follows the account as it is now. Rows
    // are matched by the address of their record, not by id.
    auto isListed = [&] {
        Open(AchievementCategory::Daily);
        return std::ranges::count(Rows(), errand, &AchievementItem::AchievementData) > 0;
    };
    EXPECT_FALSE(isListed());
    Change([](UserAccount& account) { account.AccountProgress.Edit().AccountLevel = 7; });
    EXPECT_TRUE(isListed()) << "the market of mimics is on";
    ClientAchievementUtility::AchievementDeepLink(errand);
    EXPECT_TRUE(WaitFor("BattleSequenceEventPanel")) << Player::Sees();
}

TEST_F(AchievementPanelTest, ReadyDailiesComeFirstAndAreClaimedTogether) {
    Open(AchievementCategory::Daily);
    ASSERT_GE(Rows().size(), 2u);
    // The last row is made ready so that finding a claim in row 0 proves a move; with a single row
    // there would be none, hence the check for two.
    const std::string bottom = Rows().back()->AchievementData()->_guid;
    Reach({bottom});
    Open(AchievementCategory::Daily);
    EXPECT_TRUE(ClaimOf(Rows()[0]).Interactable());
    EXPECT_FALSE(ClaimOf(Rows().back()).Interactable());
    EXPECT_TRUE(Robot::Find("_dailyAchievementsBadge"));
    Robot::Tap("_claimAll");
    TakeRewards();
    EXPECT_EQ(StateOf(bottom), AchievementState::Claimed);
    EXPECT_FALSE(Robot::At<Button>("_claimAll").Interactable());
    EXPECT_FALSE(ClaimOf(Rows().back()).Active());
}

TEST_F(AchievementPanelTest, MidnightResetsTheDailiesWithThePanelOpenAndWithTheGameClosed) {
    Open(AchievementCategory::Daily);
    const std::string daily = Rows().back()->AchievementData()->_guid;
    // Counts from the day the clock is on: days picks the midnight, seconds shifts away from it.
    auto setClock = [](int days, double seconds) {
        Clock::Set(UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today().AddDays(days)) + seconds);
    };
    Reach({daily}, AchievementState::Claimed);
    // 3700 seconds before midnight are 1 hour, 1 minute and 40 seconds; the timer drops the
    // seconds and shows 1h 1m.
    setClock(1, -3700);
    Robot::Run(0.1f);
    EXPECT_EQ(TextAt("_dailyTimer"), "1h 1m");
    // Still the same midnight as above, since the clock has not passed it yet. One second beyond
    // it the open panel has to close with a message.
    setClock(1, 1);
    EXPECT_EQ(WaitForBox(), "Daily Reset | Daily Achievements have been reset.");
    EXPECT_FALSE(IsOpen<AchievementPanel>());
    EXPECT_TRUE(WaitUntil([&] { return StateOf(daily) == AchievementState::InProgress; }));

    Reach({daily}, AchievementState::Claimed);
    // The clock has crossed midnight meanwhile, so 1 now means the following one. No time is
    // played before Launch: the reset has to come from the new start and not from the open game.
    setClock(1, 1);
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(StateOf(daily), AchievementState::InProgress);
}

TEST_F(AchievementPanelTest, WhoComesAfterMidnightSeesTheNewListBeforeAllOfTheAccountIsThere) {
    Open(AchievementCategory::Daily);
    const std::string daily = Rows().back()->AchievementData()->_guid;
    Reach({daily}, AchievementState::Claimed);
    ServiceLocator::Get<UIManager>()->Close<AchievementPanel>(false);
    // The fault stays in place until the empty Set below, so the daily has to reset while a full
    // login cannot succeed.
    Servers.Set({.What = Fault::CutLine, .Path = "/api/auth/login"});
    Clock::Set(UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today().AddDays(1)) + 1);
    Open(AchievementCategory::Daily);
    EXPECT_TRUE(WaitUntil([&] { return StateOf(daily) == AchievementState::InProgress; }));
    Servers.Set({});
    EXPECT_TRUE(WaitUntil([] { return ServiceLocator::Get<AccountManager>()->IsOfToday(); }));
    EXPECT_TRUE(IsOpen<AchievementPanel>());
    // The panel was opened after midnight, so there is nothing to warn about and no box may
    // appear.
    EXPECT_FALSE(Robot::Find("MessageBoxPanel"));
    ForgetComplaints();
}

TEST_F(AchievementPanelTest, TheNextStepMovesOnWhenItIsClaimedAndBearsARefusal) {
    const std::vector<std::string> quests = Chapter(0);
    Reach({quests[0]});
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    ASSERT_TRUE(WaitFor("_nextQuestButton"));
    Robot::Tap("_nextQuestButton");
    ASSERT_TRUE(WaitFor("MainQuestAchievementPanel/_claimButton"));
    // Sixty seconds keep the answer away long enough to look at the panel while the claim is under
    // way.
    Servers.Set({.What = Fault::Slow, .Path = COLLECT, .Seconds = 60});
    Robot::Tap("MainQuestAchievementPanel/_claimButton");
    EXPECT_FALSE(Robot::CanTap("MainQuestAchievementPanel/_closeButton"));  // he could come back and claim it again
    Servers.Set({});
    TakeRewards();
    EXPECT_EQ(TextAt("MainQuestAchievementPanel/_title"), Records().Get<AchievementData>(quests[1])->_title);

    Reach({quests[1]});
    // A refusal must hand the button back, or the player would be stuck with a claim he cannot
    // repeat.
    Answer(COLLECT, {.Status = 400});
    Robot::Tap("MainQuestAchievementPanel/_claimButton");
    WaitForBox();
    ForgetComplaints();
    EXPECT_TRUE(Robot::At<Button>("MainQuestAchievementPanel/_claimButton").Interactable());
}

TEST_F(AchievementPanelTest, ARewardsSourceLeadsBackToTheQuestsWithNothingInFront) {
    Open(AchievementCategory::Daily);
    // Robot finds widgets by name and the rows share theirs, so this one gets a name of its own.
    Rows().front()->Owner().SetName("first");
    Robot::Tap("first/_detailsButton");
    Screens::ItemSources(LootData(LootType::TrainingXP, 1), nullptr, true);
    for (auto* row : Robot::At("ItemDeepLinkPopUpPanel").Owner().GetAllInChildren<GenericFeatureDeeplinkItem>())
        if (row->FeatureLink == GenericFeatureDeeplinkItem::Feature::DailyAchievements)
            row->Owner().SetName("dailies");
    // The details must still be open below the sources; otherwise the last check would pass with
    // nothing to clear away.
    ASSERT_TRUE(IsOpen<RewardDetailsPanel>());
    ASSERT_TRUE(WaitFor("dailies/_goButton"));
    Robot::Tap("dailies/_goButton");
    Robot::Run(1);
    EXPECT_TRUE(Robot::CanTap("AchievementPanel/_backButton")) << Player::Sees();
}

TEST_F(AchievementPanelTest, TheNextStepHasNoButtonThatLeadsNowhere) {
    std::vector<std::string> claimed = Chapter(0);
    // Chapter returns a fresh copy, so its strings can be moved out without touching the records.
    std::ranges::move(Chapter(1), std::back_inserter(claimed));
    claimed.push_back("night-watch");
    Reach(claimed, AchievementState::Claimed);
    Screens::MainQuest();
    ASSERT_TRUE(WaitFor("MainQuestAchievementPanel/_closeButton"));
    EXPECT_EQ(TextAt("MainQuestAchievementPanel/_title"), "Set in Stone");
    EXPECT_FALSE(Robot::Find("MainQuestAchievementPanel/_goButton"));
}

TEST_F(AchievementPanelTest, TheNextStepDoesNotStandInFrontOfTheHeroItLeadsTo) {
    // With the first quest claimed, the next step is one whose button leads to the heroes.
    Reach({"open-the-road"}, AchievementState::Claimed);
    Screens::MainQuest();
    ASSERT_TRUE(WaitFor("MainQuestAchievementPanel/_goButton"));
    Robot::Tap("MainQuestAchievementPanel/_goButton");
    Robot::Run(1);
    EXPECT_TRUE(Robot::Find("ManageCharactersPanel"));
    EXPECT_FALSE(Robot::Find("MainQuestAchievementPanel"));
}
