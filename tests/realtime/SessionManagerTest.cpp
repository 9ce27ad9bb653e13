#include "account/AccountManager.h"
#include "engine/device/SignIn.h"
#include "engine/http/Base64.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/realtime/RealtimeTest.h"
#include "ui/boxes/MessageBoxPanel.h"

using enum SocialPlatformType;

struct SessionManagerTest : RealtimeTest {
    /// The session of whoever has this identity now, past the manager.
    RealtimeSession Holder(const char* kind, const std::string& id) {
        return *Await(Manager->Client()->Authenticate(RealtimeIdentity::OfId(kind, id), false));
    }
    void ShiftServersClock(double ahead) {
        Servers->Stop();
        Servers->Handle("/clock", [ahead](const ServerRequest&) {
            UnixTimeUtility::SetServerTimeOffset(ahead);  // each thread has its own
            return ServerReply{};
        });
        Servers->Start();
        Await(Http::Send({.Url = Servers->Url() + "/clock"}));
        Servers->TakeCalls();
    }
    std::string DeviceHolder() { return Holder("device", SocialAuthentication::GetDeviceId()).UserId; }
    std::string OpenSession(SocialPlatformType kind, const std::string& authId = {}) {
        return Await(Manager->Authenticate(kind, AuthenticationResult::CreateCustomAuth(authId)))->UserId;
    }
};

TEST_F(SessionManagerTest, AGuestKeepsHisAccountThroughRestartsAndExpiredTokens) {
    std::string id = SignInAs(Guest);
    EXPECT_EQ(Servers->TakeCalls(), (Texts{"POST /v2/account/authenticate/device", "GET /v2/account", "GET /v2/account",
                                           "POST /v2/account/link/custom", "GET /v2/account"}));
    RestartClient();
    EXPECT_EQ(SignInAs(Guest), id);
    EXPECT_EQ(Servers->TakeCalls().size(), 4u) << "nothing is left to link";

    StartServers();
    EXPECT_EQ(Await(Manager->GetAccount()).user.id, id);
    EXPECT_EQ(Servers->TakeCalls(), Texts{"GET /v2/account"}) << "the token outlives the server";

    std::string token = Preferences::GetString("nksession");
    Clock::Set(Clock::Now() + 3601);
    EXPECT_EQ(Await(Manager->GetAccount()).user.id, id);
    EXPECT_NE(Preferences::GetString("nksession"), token);
    EXPECT_EQ(Box(), "");

    Preferences::SetString(LoginKeys::DEVICE_ID, "another-device");
    EXPECT_NE(SignInAs(Guest), id);
}

TEST_F(SessionManagerTest, AFreshTokenIsGoodThoughTheDevicesClockIsAhead) {
    Clock::Set(Clock::Now());
    ShiftServersClock(-7200);
    SignInAs(Guest);
    Servers->TakeCalls();
    Clock::Set(Clock::Now() + 59);
    Await(Manager->GetAccount());
    EXPECT_EQ(Servers->TakeCalls(), Texts{"GET /v2/account"});
}

TEST_F(SessionManagerTest, ARefusedTokenIsReplacedAndTheCallRepeatedOnce) {
    std::string id = SignInAs(Guest);
    ShiftServersClock(4000);
    EXPECT_EQ(Await(Manager->GetAccount()).user.id, id);
    ShiftServersClock(8000);
    EXPECT_TRUE(Await(Manager->Connect()));
    EXPECT_EQ(std::ranges::count(Servers->TakeCalls(), "GET /ws"), 2);

    Servers->Set({.What = Fault::Refused, .Path = "/v2/channel", .Status = 401});
    EXPECT_FALSE(Await(Manager->ChatHistory("any")));
    EXPECT_TRUE(TookError("status 401"));
    EXPECT_EQ(std::ranges::count(Servers->TakeCalls(), "GET /v2/channel/any"), 2);
}

TEST_F(SessionManagerTest, WithoutASavedSignInAGuestGoesOnAndTheBoxRestartsTheClient) {
    EXPECT_FALSE(Await(Manager->GetSession()).IsExpired());
    EXPECT_EQ(Box(), "Authentication Error | No authentication method is present. Client must be restarted.");
    Ref<UIManager> before = ServiceLocator::Get<UIManager>();
    struct NoScreens : IProvider {  // there is no loading screen to show
        void* Resolve() override { return nullptr; }
        std::string_view Name() const override { return "NoScreens"; }
    };
    ServiceLocator::Bind<UIManager>(std::make_shared<NoScreens>());
    before->Get<MessageBoxPanel>()->Close(false);
    Frame::Run(0.1);
    EXPECT_FALSE(before);
}

TEST_F(SessionManagerTest, GivesNoSessionThatIsNone) {
    Preferences::SetString("nksession", "secret.???.secret");
    EXPECT_THROW(Await(Manager->GetSession()), std::runtime_error);
    EXPECT_EQ(Servers->TakeCalls(), Texts{});

    Preferences::Delete("nksession");
    Preferences::SetInt(LoginKeys::SocialPlatformKey, 17);
    EXPECT_THROW(Await(Manager->GetSession()), RealtimeError);
    for (const char* line : {"SOCIAL PLATFORM 17 NOT IMPLEMENTED YET", "no valid session was found. 17 is not",
                             "ERROR: 17 is not", "SOCIAL TYPE: 17 HAS NOT BEEN IMPLEMENTED", "Session could not be established"})
        EXPECT_TRUE(TookError(line)) << line;
}

TEST_F(SessionManagerTest, SpeaksEachKindOfSignInAsTheProtocolSays) {
    ServerRequest sent;
    LocalServer server;
    server.Handle("/", [&](const ServerRequest& request) {
        sent = request;
        return ServerReply{200, R"({"token": "h.)" + Base64::EncodeForUrl(R"({"uid":"me???","exp":4000000000})") + R"(.s"})"};
    });
    server.Start();
    UseServers(server.Url());
    Preferences::SetString(LoginKeys::DEVICE_ID, "phone");
    auto result = AuthenticationResult::CreateCustomAuth("proof");
    GameCenterAuthInfo& info = result.GameCenterInfo.emplace();
    info.BundleID = "b", info.PlayerID = "p", info.PublicKeyUrl = "u", info.Salt = "s", info.Signature = "g", info.Timestamp = -1;
    const std::pair<SocialPlatformType, std::string> cases[] = {
        {Guest, R"(device?create=true {"id":"phone"})"},
        {GooglePlay, R"(google?create=true {"token":"proof"})"},
        {iOSGameCenter,
         R"(gamecenter?create=true {"bundle_id":"b","player_id":"p","public_key_url":"u","salt":"s","signature":"g",)"
         R"("timestamp_seconds":"18446744073709551615"})"},
        {Facebook, R"(facebook?create=true&sync=true {"token":"proof"})"},
        {Custom, R"(custom?create=true {"id":"proof"})"},
        {AppleSignIn, R"(apple?create=true {"token":"proof"})"},
    };
    for (auto& [kind, expected] : cases) {
        EXPECT_EQ(Await(Manager->Authenticate(kind, result))->UserId, "me???");
        EXPECT_EQ(sent.Path + "?" + sent.Query + " " + sent.Body, "/v2/account/authenticate/" + expected);
        EXPECT_EQ(sent.Header("Authorization"), "Basic a2V5LW9mLXRoZS10ZXN0czo=");
    }
}

TEST_F(SessionManagerTest, WrongRepliesFailTheSignInAndKeepTheToken) {
    SignInAs(Guest);
    std::string token = Preferences::GetString("nksession");
    Manager->Client()->TimeoutMilliseconds = 200;
    for (Fault fault : {Fault{Fault::ErrorStatus}, {Fault::CutLine}, {Fault::WrongSize}, {.What = Fault::Slow, .Seconds = 600}}) {
        Servers->Set(fault);
        EXPECT_FALSE(Await(SocialAuthentication::Authenticate(Guest, true)).Success) << fault.What;
        EXPECT_TRUE(TookError("Failed to authenticate: "));
        EXPECT_TRUE(TookError("Auth error for platform Guest auth session=True: "));
        EXPECT_EQ(Box(), fault.What == Fault::ErrorStatus ? "Authentication Error | The server answered with status 500."
                                                          : "Authentication Error | The connection was lost.");
        EXPECT_EQ(Preferences::GetString("nksession"), token);
    }
}

TEST_F(SessionManagerTest, TheDeviceFollowsThePlayerAndItsOldAccountStaysReachable) {
    std::string guest = OpenSession(Guest), player = OpenSession(Custom, "player");
    std::string logged;
    Log::Sink before = Log::SetSink([&](Log::Level, std::string_view line) { logged += line; });
    EXPECT_TRUE(Await(Manager->SyncDeviceToAccount()));
    Log::SetSink(before);
    EXPECT_EQ(logged.find(guest), std::string::npos);
    EXPECT_EQ(Preferences::GetString(LoginKeys::DISPLACED_ACCOUNTS), guest + "\n");
    EXPECT_EQ(DeviceHolder(), player);
    EXPECT_EQ(Holder("custom", guest).UserId, guest);
    EXPECT_EQ(Await(Manager->GetSession()).UserId, player);

    Preferences::SetString(LoginKeys::DEVICE_ID, "a-free-one");
    EXPECT_FALSE(Await(Manager->SyncDeviceToAccount()));
    EXPECT_EQ(DeviceHolder(), player);
}

TEST_F(SessionManagerTest, ALostAnswerDoesNotTakeTheDeviceFromItsOwnAccount) {
    OpenSession(Custom, "player");
    Servers->Set({.What = Fault::CutLine, .Path = "/v2/account/link/device", .Times = 1});
    EXPECT_TRUE(Await(Manager->SyncDeviceToAccount()));
    RealtimeAccount account = Await(Manager->GetAccount());
    EXPECT_EQ(account.custom_id, "player");
    EXPECT_EQ(account.devices.size(), 1u);
}

TEST_F(SessionManagerTest, ADeviceThatCannotBeMovedGoesBack) {
    std::string guest = OpenSession(Guest);
    OpenSession(Custom, "player");
    for (Fault fault : {Fault{.What = Fault::CutLine, .Path = "/v2/account/unlink/device", .Times = 1},
                        Fault{.What = Fault::Refused, .Path = "/v2/account/link/device", .Times = 1, .After = 1}}) {
        Servers->Set(fault);
        EXPECT_FALSE(Await(Manager->SyncDeviceToAccount()));
        EXPECT_TRUE(TookError("Unlinking failed. "));
        EXPECT_EQ(DeviceHolder(), guest) << fault.Path;
    }
}

TEST_F(SessionManagerTest, ATypedIdGivesWayToTheUserId) {
    AuthenticationResult::CreateCustomAuth("typed-id").Save();
    std::string id = SignInAs(Custom);
    EXPECT_TRUE(Await(Manager->SyncCustomToAccount()));
    EXPECT_THROW(Holder("custom", "typed-id"), RealtimeError);
    RestartClient();
    Preferences::SetString(LoginKeys::DEVICE_ID, "another-device");
    EXPECT_EQ(SignInAs(Custom), id);
}

TEST_F(SessionManagerTest, ATypedIdThatCannotBeReplacedStillReachesItsAccount) {
    AuthenticationResult::CreateCustomAuth("typed-id").Save();
    std::string id = OpenSession(Custom, "typed-id");
    Await(Manager->SyncDeviceToAccount());
    for (Fault fault : {Fault{.What = Fault::CutLine, .Path = "/v2/account/unlink/custom", .Times = 1},
                        Fault{.What = Fault::Refused, .Path = "/v2/account/link/custom", .Times = 1},
                        Fault{.What = Fault::CutLine, .Path = "/v2/account/link/custom", .Times = 1}}) {
        Servers->Set(fault);
        EXPECT_FALSE(Await(Manager->SyncCustomToAccount()));
        EXPECT_TRUE(TookError("Linking custom failed. "));
        Await(SocialAuthentication::Authenticate(Custom, true));
        ASSERT_EQ(Await(Manager->GetSession()).UserId, id) << fault.Path;
    }
}

TEST_F(SessionManagerTest, LinksAProviderAndUnlinksItAsAGuest) {
    OpenSession(GooglePlay, "somebody else's");
    std::string id = SignInAs(Guest);
    for (bool showBox : {false, true}) {
        auto taken = AuthenticationResult::CreateCustomAuth("somebody else's");
        EXPECT_THROW(Await(Manager->LinkAccount(GooglePlay, taken, showBox)), RealtimeError);
        EXPECT_TRUE(TookError("Failed to link account"));
        EXPECT_EQ(Box(), showBox ? "Linking Error | That sign-in belongs to another account." : "");
    }
    SignIn::LocalGooglePlay.Refuses = false;
    AuthenticationResult google = Await(SocialAuthentication::Authenticate(GooglePlay, false));
    EXPECT_TRUE(Await(Manager->LinkAccount(GooglePlay, google, true)));
    EXPECT_EQ(SignInAs(GooglePlay), id);

    Servers->Set({.What = Fault::Refused, .Path = "/v2/account/authenticate/device", .Times = 1});
    EXPECT_FALSE(Await(Manager->UnlinkAccount(GooglePlay, google)));
    EXPECT_TRUE(TookError("status 500"));
    EXPECT_EQ(SocialAuthentication::GetSocialPlatform(), GooglePlay);
    EXPECT_NE(Await(Manager->GetAccount()).user.google_id, "");

    EXPECT_TRUE(Await(Manager->UnlinkAccount(GooglePlay, google)));
    EXPECT_EQ(SocialAuthentication::GetSocialPlatform(), Guest);
    EXPECT_EQ(Await(Manager->GetAccount()).user.google_id, "");
}

TEST_F(SessionManagerTest, NameAndPortraitFollowTheGameAccount) {
    auto account = std::make_shared<UserAccount>();
    account->Id = SignInAs(Guest);
    account->UserInfo.Edit().GuildName = "Ravens";
    account->UserInfo.Edit().UserIcon = "owl";
    Manager->Initialize();
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(account);
    ASSERT_TRUE(RunUntil([] { return Tasks::Running() == 0; }));
    RealtimeUser user = Await(Manager->GetAccount()).user;
    EXPECT_EQ((Texts{user.username, user.display_name, user.avatar_url}), (Texts{account->Id, "Ravens", "owl"}));
}
