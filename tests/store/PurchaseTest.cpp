#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/device/Purchases.h"
#include "engine/device/SignIn.h"
#include "meta/home/HomeState.h"
#include "model/battle/BattleData.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "start/Client.h"
#include "start/LoginState.h"
#include "store/IAPPurchasingManager.h"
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
    /// By whom he can come back.
    void LinkFacebook() {
        SignIn::LocalFacebook.Refuses = false;
        Screens::Account();
        ASSERT_TRUE(WaitFor("AccountPanel/_facebookButton"));
        Robot::Tap("AccountPanel/_facebookButton");
        EXPECT_EQ(WaitForBox(), "Link Success | Account was successfully linked.");
        Robot::Tap("MessageBoxPanel/_okButton");
        ASSERT_TRUE(WaitFor("AccountPanel/_facebookUnlinkButton"));
        Robot::Tap("AccountPanel/_closeButton");
        ASSERT_TRUE(PlayUntilHome());
    }
    void PayInVain() {
        Pay();
        EXPECT_TRUE(WaitForBox().starts_with("Purchase Error | ")) << Player::Sees();
        Robot::Tap("MessageBoxPanel/_okButton");
        Screens::Store.Close(false);
        ASSERT_TRUE(PlayUntilHome());
    }
    /// And gives up whatever he is asked about on the way.
    void LogOut() {
        Screens::Account();
        Robot::Run(1);
        Robot::Tap("AccountPanel/_resetButton");
        ASSERT_TRUE(WaitUntil([] {
            for (const char* answer : {"ConfirmYesNoPanel/_yesButton", "NetworkRetryPanel/_closeButton"})
                if (Robot::CanTap(answer))
                    Robot::Tap(answer);
            return Robot::CanTap("LoginPanel/_guestButton");
        })) << Player::Sees();
    }
    /// Until all that was delivered has been granted and seen.
    void SignInBy(const char* button) {
        Player.Answered.clear();
        ASSERT_TRUE(WaitFor(button));
        Robot::Tap(button);
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        Robot::Run(2);
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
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
    void TearDown() override { SignIn::LocalFacebook = {}; }
    static constexpr const char *GUEST = "LoginPanel/_guestButton", *FACEBOOK = "LoginPanel/_facebookButton";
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
    ForgetComplaints();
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
    ForgetComplaints();
}

TEST_F(PurchaseTest, KilledWhenGrantedHeSeesItAtTheNextStart) {
    Servers.Set({.What = Fault::CutLine, .Path = CALL});
    Pay();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton")) << Player::Sees();
    Client::Stop();
    Servers.Set({});
    ExpectGemsAfterRestart(true);
    ForgetComplaints();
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
    ForgetComplaints();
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
    ForgetComplaints();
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
    ForgetComplaints();
}

TEST_F(PurchaseTest, WhatWasPaidForIsFinishedByTheNextTapAndNotPaidTwice) {
    for (Fault::Kind lost : {Fault::CutLine, Fault::NoReply, Fault::Refused}) {
        SCOPED_TRACE(lost);
        const int gems = Gems();
        Servers.Set({.What = lost, .Path = CALL, .Status = 503});
        Pay();
        ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
        Robot::Tap("NetworkRetryPanel/_closeButton");
        EXPECT_EQ(WaitForBox(), "Purchase Error | The connection was lost.");
        Robot::Tap("MessageBoxPanel/_okButton");
        Servers.Set({});
        Robot::Run(1);
        Buy("buy-gem-pouch");
        ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
        EXPECT_EQ(Gems(), gems + 550);
        EXPECT_TRUE(Purchases::Unfinished().empty());
        Restart();
    }
    ForgetComplaints();
}

TEST_F(PurchaseTest, WhatALinkedGuildHasPaidForWaitsForIt) {
    LinkFacebook();
    const std::string payer = Account().Id;
    Servers.Set({.What = Fault::Refused, .Path = CALL, .Status = 503});
    Pay();
    Client::Stop();
    Launch();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
    Robot::Tap("NetworkRetryPanel/_closeButton");
    ASSERT_TRUE(PlayUntilHome());
    LogOut();
    Servers.Set({});
    SignInBy(GUEST);
    EXPECT_NE(Account().Id, payer);
    EXPECT_FALSE(WasRewarded());
    Start(ServiceLocator::Get<IAPPurchasingManager>()->InitiatePurchase(Records().Get<StoreEntryData>("buy-gem-pouch")));
    EXPECT_EQ(WaitForBox(), "Purchase Error | Another guild has paid for this on this device and still waits for it. You can buy "
                            "it once that guild has signed in here again.");
    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(PlayUntilHome());

    LogOut();
    SignInBy(FACEBOOK);
    EXPECT_EQ(Account().Id, payer);
    EXPECT_TRUE(WasRewarded());
    EXPECT_EQ(Gems(), 1550);
    EXPECT_TRUE(Purchases::Unfinished().empty());
    ForgetComplaints();
}

TEST_F(PurchaseTest, WhoLogsOutFirstGetsWhatHeHasPaidFor) {
    LinkFacebook();
    Servers.Set({.What = Fault::Refused, .Path = CALL, .Status = 400, .Times = 1});
    PayInVain();
    LogOut();
    EXPECT_TRUE(Purchases::Unfinished().empty());
    SignInBy(FACEBOOK);
    EXPECT_EQ(Gems(), 1550);
    ForgetComplaints();
}

TEST_F(PurchaseTest, WhatAGuestHasPaidForGoesToHisNextGuild) {
    Servers.Set({.What = Fault::Refused, .Path = CALL, .Status = 400, .Times = 1});
    PayInVain();
    LogOut();
    SignInBy(GUEST);
    EXPECT_TRUE(WasRewarded()) << "nobody can come back to the old one";
    EXPECT_TRUE(Purchases::Unfinished().empty());
    ForgetComplaints();
}
