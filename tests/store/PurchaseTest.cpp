#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/device/Purchases.h"
#include "meta/home/HomeState.h"
#include "model/battle/BattleData.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "start/Client.h"
#include "start/LoginState.h"
#include "tests/store/StoreTest.h"

/// A pouch of 550 gems, for real money, while the client or the server fails.
struct PurchaseTest : StoreTest {
    void Pay() {
        Buy("buy-gem-pouch");
        ASSERT_TRUE(WaitFor("ConfirmYesNoPanel/_yesButton")) << Player::Sees();
        EXPECT_EQ(TextAt("ConfirmYesNoPanel/_message"), "Pouch of Gems for $4.99?\nThis is only practice. Nobody is charged.");
        Robot::Tap("ConfirmYesNoPanel/_yesButton");
    }
    /// Has it once, and has seen it once.
    void ExpectGemsAfterRestart(bool seesThem) {
        Restart();
        WaitUntil([] { return Purchases::Unfinished().empty(); });
        Robot::Run(1);
        PlayUntilHome();
        EXPECT_EQ(Gems(), 1550);
        EXPECT_EQ(WasRewarded(), seesThem);
        Restart();
        EXPECT_EQ(Gems(), 1550);
        EXPECT_FALSE(WasRewarded());
    }
    void GoToBattle() {
        Screens::Store.Close(false);
        Screens::CampaignBattle(Records().Get<BattleData>("toll-bridge"));
        for (const char* button : {"CampaignPanelCombo/_fightButton", "RaidConfigPanel/_autoslotBtn", "RaidConfigPanel/_goBtn"}) {
            ASSERT_TRUE(PlayUntil([&] { return Robot::CanTap(button); })) << Player::Sees();
            Robot::Tap(button);
        }
        ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    }
    static bool IsFighting() {
        auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
        return battle->Active() && battle->CurrentStateName() == "BattleInProgressState";
    }
    static constexpr const char* CALL = "/api/store/purchasestoreentry";
};

TEST_F(PurchaseTest, WhatComesLateIsShownWhenTheFightIsOver) {
    Servers.Set({.What = Fault::Refused, .Path = CALL, .Status = 400});
    Pay();
    WaitForBox();
    GoToBattle();
    Servers.Set({});
    Purchases::DeliverAgain();
    ASSERT_TRUE(WaitUntil([] { return Purchases::Unfinished().empty(); }));
    Robot::Run(1);
    EXPECT_EQ(Gems(), 1550);
    EXPECT_TRUE(IsFighting());
    EXPECT_FALSE(Robot::Find("RewardPanel"));

    auto* rewards = ServiceLocator::Get<GameStateManager>()->GetState<RewardState>();
    EXPECT_TRUE(rewards->RewardsInProgress());
    ASSERT_TRUE(PlayUntil([&] {
        if (IsFighting())
            for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
                if (!unit->PlayerControlled && unit->IsAlive())
                    unit->Die();
        return HomeState::Current() && !rewards->RewardsInProgress();
    })) << Player::Sees();
    LoggedErrors().clear();
}

TEST_F(PurchaseTest, KilledWhileAskedThePlayerPaysNothing) {
    Buy("buy-gem-pouch");
    ASSERT_TRUE(WaitFor("ConfirmYesNoPanel/_yesButton"));
    Restart();
    EXPECT_TRUE(Purchases::Unfinished().empty());
    EXPECT_EQ(Gems(), 1000);

    Buy("buy-gem-pouch");
    ASSERT_TRUE(WaitFor("ConfirmYesNoPanel/_noButton"));
    Robot::Tap("ConfirmYesNoPanel/_noButton");
    ASSERT_TRUE(WaitFor("buy-gem-pouch/PurchaseButton")) << "who says no can go on";
    EXPECT_FALSE(Robot::Find("MessageBoxPanel"));
}

TEST_F(PurchaseTest, KilledWhenPaidHeGetsItAtTheNextStart) {
    Servers.Set({.What = Fault::Refused, .Path = CALL, .Status = 503});
    Pay();
    ASSERT_TRUE(WaitUntil([] { return !Purchases::Unfinished().empty(); }));
    Client::Stop();
    Servers.Set({});
    ExpectGemsAfterRestart(true);
    LoggedErrors().clear();
}

TEST_F(PurchaseTest, KilledWhenGrantedHeSeesItAtTheNextStart) {
    Servers.Set({.What = Fault::CutLine, .Path = CALL});
    Pay();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton")) << Player::Sees();
    Client::Stop();
    Servers.Set({});
    ExpectGemsAfterRestart(true);
    LoggedErrors().clear();
}

TEST_F(PurchaseTest, WhatAnotherGuildWasGrantedIsFinishedInSilence) {
    Servers.Set({.What = Fault::CutLine, .Path = CALL});
    Pay();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton")) << Player::Sees();
    Servers.Set({});
    LoginState::FreshInstall();
    Player.Answered.clear();
    ASSERT_TRUE(PlayUntil([] { return Player::IsAtHome() && Purchases::Unfinished().empty(); })) << Player::Sees();
    EXPECT_EQ(std::ranges::count(Player.Answered, "Purchase Error"), 0);
    EXPECT_FALSE(WasRewarded());
    LoggedErrors().clear();
}

TEST_F(PurchaseTest, AnAnswerThatCannotBeReadIsAskedForAgain) {
    Servers.Set({.What = Fault::WrongBytes, .Path = CALL, .Times = 1});
    Pay();
    EXPECT_EQ(WaitForBox(), "Critical Error | The connection was lost.");
    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton")) << Player::Sees();
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    EXPECT_EQ(Gems(), 1550);
    LoggedErrors().clear();
}

TEST_F(PurchaseTest, KilledWhenAnsweredHeHasSeenIt) {
    Pay();
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    EXPECT_EQ(Gems(), 1550);
    ExpectGemsAfterRestart(false);
}

TEST_F(PurchaseTest, ARefusalLeavesTheMoneyWithTheStoreUntilTheServerGrants) {
    Servers.Set({.What = Fault::Refused, .Path = CALL, .Status = 400});
    Pay();
    EXPECT_TRUE(WaitForBox().starts_with("Purchase Error | 400")) << Player::Sees();
    EXPECT_EQ(Purchases::Unfinished().size(), 1u);
    Servers.Set({});
    ExpectGemsAfterRestart(true);
    LoggedErrors().clear();
}
