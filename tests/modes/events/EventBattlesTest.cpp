/*
 * Plays an event against the real server and ends it while the player is on its screen, choosing a
 * squad or fighting. The clock is the lever: one helper moves it into the next round and opens the
 * event, another moves it just past the end. Each time the client must find its way home and leave
 * no panel of the event open. The helpers read the event from Feast, so a test that wants another
 * one sets it first.
 */
#include "account/AccountManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

/// A feast by taps, against the real server, and its end at any moment.
struct EventBattlesClientTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        // Changed on the server alone; no refresh is requested here.
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.AccountProgress.Edit().AccountLevel = 10; });
    }
    const ScheduledEventData* Event() const { return Records().Get<ScheduledEventData>(Feast); }
    bool IsOn() const { return bool(ScheduledEventUtility::GetActiveEvent(Event(), Account())); }
    // Goes to an hour after the next start, so rounds can follow one another within a test. The
    // event screen is opened once the client itself knows that the event is on and the player is
    // at home.
    void EnterNextRound() {
        Clock::Set(UnixTimeUtility::ToUnixTime(ScheduledEventUtility::GetNextStartTime(Event(), Account())) + 3600);
        ASSERT_TRUE(PlayUntil([this] { return IsOn() && Player::IsAtHome(); })) << Player::Sees();
        Screens::OneEvent(Event());
        ASSERT_TRUE(WaitFor("BattleSequenceEventPanel/_backButton"));
    }
    // Five seconds past the end, so that the round is over beyond doubt.
    void EndRound() const { Clock::Set(ScheduledEventUtility::EventEndTime(Event(), Account()) + 5); }
    /// The foremost card, which the others wait for.
    void FightTheFirst() {
        const auto cards = Robot::At("BattleSequenceEventPanel").Owner().GetAllInChildren<Button>();
        // Locked cards have the same button, but it can't be pressed, so they are skipped. The
        // click is invoked directly and needs no free path for a tap.
        for (Button* button : cards)
            if (button->Owner().Name() == "_fightButton" && button->Interactable())
                return button->OnClick.Invoke();
        FAIL() << "nothing to fight";
    }
    static bool IsOpen(const char* panel) {
        return ServiceLocator::Get<UIManager>()->Get(*Class::Find(panel))->State() == PanelState::Open;
    }
    static int Lanterns() { return Account().Currencies->Items.Get("wisp-lanterns"); }
    std::string Feast = "lantern-night";
};

TEST_F(EventBattlesClientTest, WhereverThePlayerIsWhenItEndsHeGetsHomeWithWhatHeWon) {
    // The macro is needed because a failed assertion inside the helper leaves just the helper, not
    // the test.
    ASSERT_NO_FATAL_FAILURE(EnterNextRound());
    EndRound();
    EXPECT_TRUE(PlayUntilHome()) << "from its screen; " << Player::Sees();
    EXPECT_FALSE(IsOpen("BattleSequenceEventPanel"));

    ASSERT_NO_FATAL_FAILURE(EnterNextRound());
    FightTheFirst();
    Tap("RaidConfigPanel/_autoslotBtn");
    // Ended between choosing the squad and starting, so that the start reaches the server too late
    // and is refused.
    EndRound();
    Tap("RaidConfigPanel/_goBtn");
    EXPECT_TRUE(WaitForBox().starts_with("Battle Start Error"));
    // The refusal is expected here, so its complaints are dropped.
    ForgetComplaints();
    Robot::Tap("MessageBoxPanel/_okButton");
    Tap("RaidConfigPanel/_backBtn");
    EXPECT_TRUE(PlayUntilHome()) << "from his squad; " << Player::Sees();
    EXPECT_FALSE(IsOpen("BattleSequenceEventPanel"));

    ASSERT_NO_FATAL_FAILURE(EnterNextRound());
    FightTheFirst();
    Tap("RaidConfigPanel/_autoslotBtn");
    Tap("RaidConfigPanel/_goBtn");
    ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    // The battle has already begun, so it may be finished and still pays, although its event is
    // over.
    EndRound();
    FightToTheEnd(true);
    EXPECT_TRUE(PlayUntilHome()) << "from the battle; " << Player::Sees();
    // This is the one battle fought in the test, so the lanterns must come from a win after the
    // end.
    EXPECT_EQ(Lanterns(), 55);
    EXPECT_FALSE(IsOpen("BattleSequenceEventPanel"));
}

TEST_F(EventBattlesClientTest, NobodyPicksASquadForAFeastThatEndedAtMidnight) {
    // Must come before the first helper, which looks the event up by this name.
    Feast = "mimic-market";
    ASSERT_NO_FATAL_FAILURE(EnterNextRound());
    FightTheFirst();
    ASSERT_TRUE(WaitFor("RaidConfigPanel/_goBtn"));
    EndRound();
    // Here the squad panel closes by itself, whereas in the other feast the player could still
    // press the button and was refused.
    EXPECT_TRUE(WaitUntil([] { return !IsOpen("RaidConfigPanel"); }));
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_FALSE(IsOpen("BattleSequenceEventPanel"));
}
