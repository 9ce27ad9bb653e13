/*
 * Plays the client from launch to home and checks which panels come up by themselves, and how
 * often. State is changed on the server and the client launched again, so that it meets the change
 * as it starts. The panels that the player answered are the record by which a test judges.
 */
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/start/ClientTest.h"
#include "ui/boxes/MessageBoxPanel.h"

struct PopupManagerTest : ClientTest {
    /// Gear that was won but never handed out.
    void LeaveGearAndStartAgain() {
        // Two pieces are written on the server; the launch that follows lets the client find them.
        ChangeOnServer(Account().Id, [this](UserAccount& account) { account.Equipment.Edit().Items[Piece] = 2; });
        Launch();
        // Forgets what was answered before, so that WasTold counts the messages of this start
        // alone.
        Player.Answered.clear();
    }
    int Left() const { return Account().Equipment->Items.Get(Piece); }
    bool WasTold() const { return std::ranges::count(Player.Answered, "Lost and Found") == 1; }

    std::string Piece;
};

TEST_F(PopupManagerTest, GearThatNobodyGotIsHandedOutAtHome) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    Piece = Records().Get<EquipmentData>()->_guid;
    LeaveGearAndStartAgain();
    ASSERT_TRUE(PlayUntil(
        [] { return Robot::CanTap("MessageBoxPanel/_okButton") && TextAt("MessageBoxPanel/_header") == "Lost and Found"; }));
    // Another message replaces the one about the gear, and the pieces must be handed out all the
    // same.
    MessageBoxPanel::ShowMessageBox("News Error", "");  // takes its place
    ASSERT_TRUE(PlayUntil([&] { return Left() == 0 && Player::IsAtHome(); })) << Player::Sees();

    // Both requests are refused, so the two pieces must still be there at the end, and the player
    // told exactly once.
    Answer("/api/inventory/", {.Status = 400});
    Answer("/api/character/", {.Status = 400});
    LeaveGearAndStartAgain();
    ASSERT_TRUE(PlayUntil([&] { return WasTold() && Player::IsAtHome(); })) << Player::Sees();
    Robot::Run(3);
    EXPECT_TRUE(Player::IsAtHome()) << "a refusal mustn't bring it back at once";
    EXPECT_EQ(Left(), 2);
    ForgetComplaints();
}

TEST_F(PopupManagerTest, AGuestIsRemindedOnceThenReadsTheNewsThenIsAskedForAKindWord) {
    GetsOffers = true;
    Answer("/api/news/checknews",
           {200, R"({"CurrentNews": [{"Id": "eels", "Header": "Eels", "Messages": ["They are back."]}]})"});
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        account.FeatureUnlocks.Edit()[Records().Get<FeatureUnlockGlobalsData>()->_news._guid] = true;
        for (const char* battle : {"mother-mires-kitchen", "hollow-throne"})
            account.AccountBattleProgress.Edit()[battle].Progress = BattleProgressState::Star3;
    });
    const Texts all = {"AuthReminderPanel", "NewsPanel", "RateUsPanel"};
    auto asksAgain = [&] {
        Launch();
        Player.Answered.clear();
        EXPECT_TRUE(PlayUntil(Player::IsAtHome));
        // Waits on after the first arrival, because a panel may come up a little later and has to
        // be answered too.
        Robot::Run(2);
        EXPECT_TRUE(PlayUntil(Player::IsAtHome));
        Texts seen;
        // Keeps the order of the answers, so the comparison with `all` checks the sequence as
        // well.
        std::ranges::copy_if(Player.Answered, std::back_inserter(seen), [&](auto& one) { return std::ranges::count(all, one); });
        return seen;
    };
    EXPECT_EQ(asksAgain(), all);
    EXPECT_EQ(asksAgain(), Texts{});
    // Four days are too few for another request; with the one added below it is five, and the
    // rating panel alone returns.
    Clock::Set(Clock::Now() + 4 * 86400);
    EXPECT_EQ(asksAgain(), Texts{});
    Clock::Set(Clock::Now() + 86400);
    EXPECT_EQ(asksAgain(), Texts{"RateUsPanel"});
}
