#include "battle/session/BattleState.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "tests/start/ClientTest.h"

/// A new player's way, from the first words of the chat to home.
struct NewPlayerTest : ClientTest {
    NewPlayerTest() {
        GetsFirstBattles = true;
        Launch();
    }

    /// As he would say where he is; empty on the way from one place to the next.
    static std::string Place() {
        if (Player::IsAtHome())
            return "home";
        if (ServiceLocator::IsBound<GameStateManager>())
            if (const auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
                battle->Active() && battle->CurrentStateName() == "BattleInProgressState")
                return battle->BattleData()->_guid;
        if (Robot::CanTap("MessageBoxPanel/_okButton"))
            return TextAt("MessageBoxPanel/_header");
        return Robot::CanTap("FirstTimeIntroPanel/_skipButton")                ? "chat"
               : Robot::CanTap("NameYourselfPanel/_confirmEditUsernameButton") ? "name"
                                                                               : "";
    }
};

TEST_F(NewPlayerTest, WatchesWhatThereIsToSeeAndLearnsToFightByTouchesAlone) {
    Player.IsCurious = true;
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_EQ(Player.Answered, (Texts{"FirstTimePreChatMessagePanel", "FirstTimeIntroPanel", "So Much for the Old Guild",
                                      "StoryDialogWindow", "NameYourselfPanel", "Terms and Privacy"}));
    for (const char* battle : {"last-watch", "road-home"})
        EXPECT_EQ(Account().AccountBattleProgress->Find(battle)->Progress, BattleProgressState::Star3) << battle;
}

TEST_F(NewPlayerTest, WhoIsInterruptedGoesOnWhereTheServerKnowsHim) {
    const std::pair<std::string, std::string> steps[] = {
        {"chat", "chat"},
        {"last-watch", "last-watch"},
        {"So Much for the Old Guild", "road-home"},
        {"road-home", "road-home"},
        {"name", "name"},
        {"Terms and Privacy", "Terms and Privacy"},
        {"home", "home"},
    };
    for (const auto& [step, next] : steps) {
        ASSERT_TRUE(PlayUntil([&] { return Place() == step; })) << step << "; " << Player::Sees();
        Launch();
        ASSERT_TRUE(PlayUntil([] { return !Place().empty(); })) << step << "; " << Player::Sees();
        EXPECT_EQ(Place(), next) << "after " << step;
    }
}
