/*
 * Plays the challenges from the list through a battle, farming and midnight, with the account
 * changed on the server and fetched again. Screens are driven by paths of names, so the cards are
 * first renamed after their titles; a test must do this before it taps a card by its title. The
 * day decides which challenges are open and the keys how often one can fight, so the tests move
 * the clock and watch which panels close.
 */
#include "account/AccountManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/modes/ChallengeData.h"
#include "model/net/BattleRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "modes/challenges/ChallengeBattleCard.h"
#include "modes/challenges/ChallengeCard.h"
#include "tests/start/ClientTest.h"
#include "ui/BreadcrumbManager.h"
#include "ui/UIManager.h"

/// Challenges by taps, against the real server.
struct ChallengesTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Change([](UserAccount& account) { account.FeatureUnlocks.Edit()["open-challenges"] = true; });
        Tap("HomePanel/_challenges/_button");
        ASSERT_TRUE(WaitFor("ChallengePanel/_backButton"));
    }
    // Changes the account on the server, fetches it again and gives the screens half a second to
    // follow. A change made just on the client would be lost with the next refresh.
    void Change(const std::function<void(UserAccount&)>& change) {
        ChangeOnServer(Account().Id, change);
        Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
        Robot::Run(0.5f);
    }
    static bool IsOpen(const char* panel) {
        return ServiceLocator::Get<UIManager>()->Get(*Class::Find(panel))->State() == PanelState::Open;
    }
    static int Keys() { return ServiceLocator::Get<AccountManager>()->GetEnergyAmount(Records().Get<EnergyData>("trial-keys")); }
    // One second past midnight, so that the new day has surely begun.
    static void PassMidnight() { Clock::Set(UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today().AddDays(1)) + 1); }
    /// Names each card after its title, and answers them in their order.
    template <class Card> static std::vector<Card*> Cards(std::string_view panel, std::string_view titleId) {
        const std::vector<Card*> cards = Robot::At(panel).Owner().GetAllInChildren<Card>();
        for (Card* card : cards)
            for (const Text* text : card->Owner().template GetAllInChildren<Text>())
                if (text->Owner().Name() == titleId)
                    card->Owner().SetName(text->Value());
        return cards;
    }
    /// "Tax Day: Enter"
    static Texts Challenges() {
        Texts all;
        for (const ChallengeCard* card : Cards<ChallengeCard>("ChallengePanel", "_titleText"))
            all.push_back(card->Owner().Name() + ": " + TextAt(card->Owner().Name() + "/_enterButtonText"));
        return all;
    }
    // The cards are named here and not earlier, because they belong to a panel that has to be open
    // first. The title then serves as the start of the path to the button.
    void TapBattle(const std::string& battle, const std::string& button) {
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("ChallengeBattlePanel/_backButton"); })) << Player::Sees();
        Robot::Run(0.5f);
        Cards<ChallengeBattleCard>("ChallengeBattlePanel", "_title");
        Tap(battle + "/" + button);
    }
    void WinBattle() {
        Tap("RaidConfigPanel/_autoslotBtn");
        Tap("RaidConfigPanel/_goBtn");
        FightToTheEnd(true);
    }
};

TEST_F(ChallengesTest, FromTheDoorThroughABattleToTheLastKey) {
    EXPECT_EQ(Challenges(), (Texts{"Tax Day: Enter", "Spring Cleaning: Enter", "Overdue Books: Inactive"}));
    Tap("Tax Day/_enterButton");
    ASSERT_TRUE(WaitFor("ChallengeBattlePanel/_backButton"));
    TapBattle("The Toll Cart", "_fightButton");
    ASSERT_NO_FATAL_FAILURE(WinBattle());
    TapBattle("The Toll Cart", "_farmButton");
    // The fight leaves two keys, and farming takes one at a time: 2, 1, 0.
    EXPECT_EQ(TextAt("ChallengeBattlePanel/_attemptsRemainingText"), "2 Remaining");

    Tap("FarmPanel/_farmButton");
    // Waits for both the new count and the button, so that the second tap does not come while the
    // panel is still busy with the first.
    ASSERT_TRUE(PlayUntil([] { return Keys() == 1 && Robot::CanTap("FarmPanel/_farmButton"); })) << Player::Sees();
    EXPECT_FALSE(IsOpen("ChallengePanel")) << "one screen, not two";
    EXPECT_TRUE(IsOpen("ChallengeBattlePanel"));
    Tap("FarmPanel/_farmButton");
    // With the last key gone nobody taps a back button: the client returns to the list by itself.
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("ChallengePanel/_backButton"); })) << Player::Sees();
    EXPECT_FALSE(IsOpen("ChallengeBattlePanel"));
    EXPECT_EQ(Keys(), 0);
    // "Spring Cleaning" is complete too, without a battle of its own, now that the keys are used
    // up. The order of the cards has changed as well.
    EXPECT_EQ(Challenges(), (Texts{"Tax Day: Complete", "Overdue Books: Inactive", "Spring Cleaning: Complete"}));
    Tap("ChallengePanel/_backButton");
    EXPECT_TRUE(PlayUntilHome());
    // Back at home no earlier screen may be left to return to.
    EXPECT_FALSE(ServiceLocator::Get<BreadcrumbManager>()->PeekNextBreadCrumb());
}

TEST_F(ChallengesTest, EachDayThoseAreOpenThatTheServerLetsOneFight) {
    const std::vector<Shared<Character>> squad = {Account().UnlockedCharacters().front()};
    auto* manager = ServiceLocator::Get<AccountManager>();
    for (int day = 0; day < 7; day++) {
        SCOPED_TRACE(day);
        // The screen is read before the server is asked, because starting battles may change what
        // the cards say.
        Texts onScreen = Challenges(), onServer;
        std::erase_if(onScreen, [](const std::string& card) { return !card.ends_with(": Enter"); });
        // Tries the first battle of every challenge with a squad of one; an empty answer means
        // that the server refused it.
        for (const ChallengeData* challenge : AllRecords<ChallengeData>())
            if (Await(manager->BattleStart(challenge->_battles.front(), squad)))
                onServer.push_back(challenge->_name + ": Enter");
        // The two lists come in different orders, and what matters is which challenges are in
        // them.
        std::ranges::sort(onScreen);
        std::ranges::sort(onServer);
        EXPECT_EQ(onScreen, onServer);
        // Without this, two empty lists would agree and prove nothing.
        EXPECT_FALSE(onServer.empty());
        // Refused battles leave complaints and perhaps a message box, and both would get in the
        // way of the next day.
        ForgetComplaints();
        ServiceLocator::Get<UIManager>()->Get(*Class::Find("MessageBoxPanel"))->Close(false);

        Await(manager->RefreshAccount());  // no answer of today arrives tomorrow
        const Texts before = Challenges();
        Clock::Set(Clock::Now() + 86'400);  // by when he has new keys
        // Waits until the list differs from yesterday's, which relies on no two days in a row
        // showing the same texts.
        EXPECT_TRUE(WaitUntil([&] { return Challenges() != before; }));
    }
}

TEST_F(ChallengesTest, MidnightEndsTheListOfBattlesAndTheFarmingOverIt) {
    // Three stars given directly open the farm button without a fight.
    Change([](UserAccount& account) { account.AccountBattleProgress.Edit()["toll-cart"].Progress = BattleProgressState::Star3; });
    // Called for its side effect: it names the cards, without which "Tax Day" could not be found.
    Challenges();
    Tap("Tax Day/_enterButton");
    TapBattle("The Toll Cart", "_farmButton");
    ASSERT_TRUE(WaitFor("FarmPanel/_farmButton"));
    PassMidnight();
    // Two panels lie over the list at midnight, and both have to go without a tap.
    ASSERT_TRUE(WaitFor("ChallengePanel/_backButton")) << Player::Sees();
    EXPECT_FALSE(IsOpen("FarmPanel") || IsOpen("ChallengeBattlePanel"));
    // The new day also sorts the list anew, so the challenge that was inactive yesterday now comes
    // first.
    EXPECT_TRUE(WaitUntil([] { return Challenges().front() == "Overdue Books: Enter"; }));
    Tap("ChallengePanel/_backButton");
    EXPECT_TRUE(PlayUntilHome());
}

TEST_F(ChallengesTest, NobodyPicksASquadForYesterdaysChallenge) {
    // Names the cards for the tap that follows; the texts themselves are not needed.
    Challenges();
    Tap("Tax Day/_enterButton");
    TapBattle("The Toll Cart", "_fightButton");
    ASSERT_TRUE(WaitFor("RaidConfigPanel/_goBtn"));
    PassMidnight();
    EXPECT_TRUE(WaitFor("ChallengePanel/_backButton")) << Player::Sees();
    EXPECT_FALSE(IsOpen("RaidConfigPanel") || IsOpen("ChallengeBattlePanel"));
}
