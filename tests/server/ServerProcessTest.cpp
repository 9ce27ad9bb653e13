/*
 * Tests the local server from outside: as a separate process that is killed, started again, made
 * to fail and starved of file descriptors, and once within this process for its idle limit. Game
 * calls go through the client's own ServerCall, so the errors that a player's client would log are
 * checked as well. Raw sockets stand in for clients that connect but never send a request.
 */
#include "tests/server/ServerProcess.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/net/AccountRequests.h"
#include "net/ServerCall.h"
#include "tests/net/NetTest.h"
#include <list>
#include <netinet/in.h>
#include <sys/resource.h>

/// A client that connects and says nothing.
struct SilentClient {
    // Socket is already open here, though it is declared last, since members are initialised
    // before the body runs. Port and address have to be in network byte order.
    explicit SilentClient(const std::string& url) {
        sockaddr_in address{AF_INET, htons(uint16_t(std::stoi(url.substr(url.rfind(':') + 1)))), {htonl(INADDR_LOOPBACK)}, {}};
        EXPECT_EQ(connect(Socket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    }
    ~SilentClient() { close(Socket); }
    bool IsCut() const {
        char byte;
        // Zero means that the other side has closed the connection. While it is open and silent,
        // recv gives -1 at once instead of waiting, so this can be polled.
        return recv(Socket, &byte, 1, MSG_DONTWAIT) == 0;
    }
    const int Socket = socket(AF_INET, SOCK_STREAM, 0);
};

struct ServerProcessTest : testing::Test {
    // Servers is a member and therefore already running, with its address known.
    ServerProcessTest() { UseServers(Servers.Url()); }
    ~ServerProcessTest() override { unsetenv("GAME_SETTINGS"); }

    template <class Response> std::shared_ptr<Response> Ask(ServerCall call) {
        AnyResponse response = Await(ServerCall::MakeRequestAsync(std::move(call)));
        // Value points to a shared_ptr, not to the response itself, hence the two steps. The cast
        // isn't checked: Response must be the type that the call answers with. A failed call gives
        // null.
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
    // The same request is sent before, during and after the outage, so nothing but the server's
    // state can make the difference.
    EXPECT_FALSE(Ask<UserAccount>(CallOf(CHANGE_PORTRAIT, request)));
    EXPECT_TRUE(TookError("Network Error"));
    Servers.Start();
    ASSERT_TRUE(Ask<UserAccount>(CallOf(CHANGE_PORTRAIT, request))) << "the session goes on";
    EXPECT_EQ(Ask<UserAccount>(CallOf(LOGIN, {"me", false, 1}))->UserInfo->UserIcon, "owl");
}

TEST_F(ServerProcessTest, TestsCanMakeItMisbehave) {
    Servers.ShiftClock(3600);
    // The five seconds leave room for the time that the call itself takes.
    EXPECT_NEAR(Ask<UserAccount>(CallOf(LOGIN, {"me", true, 1}))->TimeSyncInfo->UnixServerTime, Clock::Now() + 3600, 5);
    // Times = 1 uses the fault up with the first call, so the second is answered normally.
    Servers.Set({.What = Fault::ErrorStatus, .Path = "/api/auth/gameversion", .Status = 503, .Times = 1});
    EXPECT_FALSE(Ask<GameVersionResponse>(CallOf(GAME_VERSION, {})));
    EXPECT_TRUE(TookError("HTTP Error (503)"));
    EXPECT_EQ(Ask<GameVersionResponse>(CallOf(GAME_VERSION, {}))->LatestClientVersion, "1.0.0");
    Servers.Set({.What = Fault::Repeated});
    std::string first = Ask<UserAccount>(CallOf(LOGIN, {"me", true, 1}))->SessionId;
    EXPECT_EQ(Ask<UserAccount>(CallOf(LOGIN, {"me", true, 1}))->SessionId, first);
}

TEST_F(ServerProcessTest, OnlyTheOperatorControlsItAndWritesToPlayers) {
    for (const char* path : {"/control/clock", "/api/mail/createmail", "/api/mail/createglobalmail", "/api/news/createnews",
                             "/api/auth/setmaintenancemode"})
        for (std::string key : {"", "key-of-the-stranger", ServerProcess::OPERATOR_KEY}) {
            HttpReply reply = Await(
                Http::Send({.Method = "POST", .Url = Servers.Url() + path, .Headers = {{"Operator-Key", key}}, .Body = "{}"}));
            // Checks both directions: 403 for an empty or a strange key, and anything but 403 for
            // the right one. With "{}" as its body the call may still fail for another reason.
            EXPECT_EQ(reply.Status == 403, key != ServerProcess::OPERATOR_KEY) << path << " " << key;
        }
}

TEST_F(ServerProcessTest, ItAnswersAgainAfterRunningOutOfFiles) {
    const rlimit FILES{64, 64};
    rlimit allowed{};
    prlimit(Servers.Id(), RLIMIT_NOFILE, nullptr, &allowed);
    // The server is expected to raise its soft limit to the hard one by itself.
    EXPECT_EQ(allowed.rlim_cur, allowed.rlim_max);
    ASSERT_TRUE(Ask<GameVersionResponse>(CallOf(GAME_VERSION, {})));
    Http::Shutdown();  // or the next call would come over the same connection
    ASSERT_EQ(prlimit(Servers.Id(), RLIMIT_NOFILE, &FILES, nullptr), 0);
    // A list builds its elements in place and never moves them. A copied client would close the
    // same socket twice.
    std::list<SilentClient> crowd;
    // 128 connections for 64 descriptors. Connecting succeeds even when the server can't accept,
    // because the kernel completes connections that wait in the queue.
    while (crowd.size() < 2 * FILES.rlim_cur)
        crowd.emplace_back(Servers.Url());
    // A new descriptor gets the lowest free number, so once 63 appears, 0 to 62 were taken too and
    // the limit of 64 is reached.
    ASSERT_TRUE(
        RunUntil([&] { return std::filesystem::exists(Format("/proc/{0}/fd/{1}", Servers.Id(), int(FILES.rlim_cur) - 1)); }));
    crowd.clear();
    EXPECT_TRUE(Ask<GameVersionResponse>(CallOf(GAME_VERSION, {})));
}

TEST(LocalServerTest, AnIdleConnectionIsClosed) {
    LocalServer server;
    // The limit is set before the start, and it is so short that the test needn't wait long.
    server.SetIdleMilliseconds(8);
    server.Start();
    SilentClient client(server.Url());
    EXPECT_TRUE(RunUntil([&] { return client.IsCut(); }));
}
