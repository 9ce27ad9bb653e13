#include "tests/server/ServerProcess.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/net/AccountRequests.h"
#include "net/ServerCall.h"
#include "tests/net/NetTest.h"

struct ServerProcessTest : testing::Test {
    ServerProcessTest() { UseServers(Servers.Url()); }
    ~ServerProcessTest() override { unsetenv("GAME_SETTINGS"); }

    template <class Response> std::shared_ptr<Response> Ask(ServerCall call) {
        AnyResponse response = Await(ServerCall::MakeRequestAsync(std::move(call)));
        return response.Value ? *std::static_pointer_cast<std::shared_ptr<Response>>(response.Value) : nullptr;
    }
    ServerProcess Servers;
};

TEST_F(ServerProcessTest, WhatWasAnsweredOutlivesTheServer) {
    auto account = Ask<UserAccount>(CallOf(LOGIN, {"me", true, 1}));
    ASSERT_TRUE(account);
    ChangePortraitRequest request;
    request.SessionId = account->SessionId;
    request.AccountID = "me";
    request.IconId = "owl";
    ASSERT_TRUE(Ask<UserAccount>(CallOf(CHANGE_PORTRAIT, request)));
    Servers.Kill();
    EXPECT_FALSE(Ask<UserAccount>(CallOf(CHANGE_PORTRAIT, request)));
    EXPECT_TRUE(TookError("Network Error"));
    Servers.Start();
    ASSERT_TRUE(Ask<UserAccount>(CallOf(CHANGE_PORTRAIT, request))) << "the session goes on";
    EXPECT_EQ(Ask<UserAccount>(CallOf(LOGIN, {"me", false, 1}))->UserInfo->UserIcon, "owl");
}

TEST_F(ServerProcessTest, TestsCanMakeItMisbehave) {
    Servers.ShiftClock(3600);
    EXPECT_NEAR(Ask<UserAccount>(CallOf(LOGIN, {"me", true, 1}))->TimeSyncInfo->UnixServerTime, Clock::Now() + 3600, 5);
    Servers.Set({.What = Fault::ErrorStatus, .Path = "/api/auth/gameversion", .Status = 503, .Times = 1});
    EXPECT_FALSE(Ask<GameVersionResponse>(CallOf(GAME_VERSION, {})));
    EXPECT_TRUE(TookError("HTTP Error (503)"));
    EXPECT_EQ(Ask<GameVersionResponse>(CallOf(GAME_VERSION, {}))->LatestClientVersion, "1.0.0");
    Servers.Set({.What = Fault::Repeated});
    std::string first = Ask<UserAccount>(CallOf(LOGIN, {"me", true, 1}))->SessionId;
    EXPECT_EQ(Ask<UserAccount>(CallOf(LOGIN, {"me", true, 1}))->SessionId, first);
}
