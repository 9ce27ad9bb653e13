#include "start/LoginState.h"
#include "account/AccountManager.h"
#include "account/LoginKeys.h"
#include "engine/device/Preferences.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "server/GameServer.h"
#include "server/Rewards.h"
#include "tests/start/ClientTest.h"

struct LoginStateTest : ClientTest {
    /// By the intro's own button, while it still asks whether to download.
    void GoToLoginPanel() {
        Launch();
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("FirstTimeIntroPanel/_okButton"); }));
        Robot::Tap("FirstTimeIntroPanel/_recovery");
        ASSERT_TRUE(WaitFor("LoginPanel/_existingButton")) << Player::Sees();
    }
    void GoToLoginPanelByAStartThatFails() {
        Servers.Set({.What = Fault::Refused, .Path = "/v2/account/authenticate/"});
        Launch();
        WaitForBox();
        Servers.Set({});
        Robot::Tap("MessageBoxPanel/_okButton");
        ASSERT_TRUE(WaitFor("LoginPanel/_existingButton")) << Player::Sees();
    }
    /// A guild that only the game server knows, by this id.
    static constexpr const char* VETERANS = "account-of-old";
    void StoreVeterans() {
        auto old = NewAccount(VETERANS);
        old->UserInfo.Edit().GuildName = "Veterans";
        GameServer(Folder / "accounts.db").Store(*old);
    }
};

TEST_F(LoginStateTest, AnAccountOfOldIsRecoveredOnlyOnceItIsBound) {
    GoToLoginPanel();
    EXPECT_EQ(Preferences::GetInt(LoginKeys::OneTimeForceLogin), 0);
    StoreVeterans();

    Servers.Set({.What = Fault::Refused, .Path = "/api/auth/create", .Times = 1});
    Robot::Type("LoginPanel/_existingAccountInput", VETERANS);
    Robot::Tap("LoginPanel/_existingButton");
    EXPECT_TRUE(WaitForBox().starts_with("Account Error | Account login failed : "));
    EXPECT_EQ(Preferences::GetString(LoginKeys::LAST_LOGIN_ID), VETERANS);
    ForgetComplaints();

    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(WaitFor("LoginPanel/_existingButton"));
    Robot::Tap("LoginPanel/_existingButton");
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(TextAt("HomePanel/_welcomeText"), "Veterans");
    EXPECT_FALSE(Preferences::Has(LoginKeys::LAST_LOGIN_ID));
}

TEST_F(LoginStateTest, WhatComesLateFromTheStartHarmsNobodyWhoIsAtHome) {
    GoToLoginPanel();
    StoreVeterans();
    Servers.Set({.What = Fault::Late, .Path = "/api/auth/create", .Seconds = 3600, .Status = 504, .Times = 1});
    Robot::Type("LoginPanel/_existingAccountInput", VETERANS);
    Robot::Tap("LoginPanel/_existingButton");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    WaitForBox();
    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(WaitFor("LoginPanel/_existingButton"));
    Robot::Tap("LoginPanel/_existingButton");
    ASSERT_TRUE(PlayUntilHome());
    LetArrive("/api/auth/create");
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(TextAt("HomePanel/_welcomeText"), "Veterans");
    ForgetComplaints();
}

TEST_F(LoginStateTest, AnAccountOfOldIsFoundWhateverGotLostBefore) {
    GoToLoginPanel();
    StoreVeterans();
    Robot::Type("LoginPanel/_existingAccountInput", VETERANS);
    const Fault LOSSES[] = {{.What = Fault::Refused, .Path = "/api/auth/login", .Status = 503, .Times = 1},
                            {.What = Fault::CutLine, .Path = "/api/auth/create", .Times = 1},
                            {.What = Fault::Refused, .Path = "/api/auth/login", .Status = 503, .Times = 1, .After = 1}};
    for (const Fault& loss : LOSSES) {
        Servers.Set(loss);
        Robot::Tap("LoginPanel/_existingButton");
        ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
        Robot::Tap("NetworkRetryPanel/_closeButton");
        EXPECT_EQ(WaitForBox(), "Account Error | Account login failed : The connection was lost.");
        Robot::Tap("MessageBoxPanel/_okButton");
        ASSERT_TRUE(WaitFor("LoginPanel/_existingButton"));
        ForgetComplaints();
    }
    Robot::Tap("LoginPanel/_existingButton");
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(TextAt("HomePanel/_welcomeText"), "Veterans");
    ForgetComplaints();
}

TEST_F(LoginStateTest, WhoIsBackInHisGuildFindsItAtTheNextStartToo) {
    GoToLoginPanel();
    StoreVeterans();
    Robot::Type("LoginPanel/_existingAccountInput", VETERANS);

    Servers.Set({.What = Fault::Refused, .Path = "/v2/account/link/device", .Status = 503});
    Robot::Tap("LoginPanel/_existingButton");
    EXPECT_TRUE(WaitForBox().starts_with("Authentication | "));
    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(WaitFor("LoginPanel/_existingButton"));

    Servers.Set({.What = Fault::Refused, .Path = "/v2/account/link/device", .Status = 503, .Times = 1});
    Robot::Tap("LoginPanel/_existingButton");
    for (int start = 0; start < 2; start++, Launch()) {
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        EXPECT_EQ(TextAt("HomePanel/_welcomeText"), "Veterans");
    }
    ForgetComplaints();
}

TEST_F(LoginStateTest, WhoIsRefusedAnotherGuildKeepsHisOwn) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    const std::string id = Account().Id;
    StoreVeterans();
    GoToLoginPanelByAStartThatFails();

    Servers.Set({.What = Fault::Refused, .Path = "/v2/account/link/device", .Status = 503});
    Robot::Type("LoginPanel/_existingAccountInput", VETERANS);
    Robot::Tap("LoginPanel/_existingButton");
    EXPECT_TRUE(WaitForBox().starts_with("Authentication | "));
    Servers.Set({});
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Account().Id, id);
    ForgetComplaints();
}

TEST_F(LoginStateTest, AnotherGuildFindsNothingOfTheLastOne) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    StoreVeterans();
    ServiceLocator::Get<AccountManager>()->SetChatUserIdsBlocked(true, "troll", "Grmpf");
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_TRUE(ServiceLocator::Get<AccountManager>()->IsChatUserBlocked("troll"));

    GoToLoginPanelByAStartThatFails();
    Robot::Type("LoginPanel/_existingAccountInput", VETERANS);
    Robot::Tap("LoginPanel/_existingButton");
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_FALSE(ServiceLocator::Get<AccountManager>()->IsChatUserBlocked("troll"));
    ForgetComplaints();
}

TEST_F(LoginStateTest, AFreshInstallIsAnotherPlayerWhoSeesTheIntro) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    std::string first = Account().Id;
    LoginState::FreshInstall();
    EXPECT_TRUE(WaitFor("FirstTimePreChatMessagePanel/_continue"));
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_NE(Account().Id, first);
}
