#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/content/Content.h"
#include "model/account/UserAccount.h"
#include "model/net/AccountRequests.h"
#include "server/RealtimeChat.h"
#include "tests/realtime/RealtimeTest.h"
#include <fstream>

struct LocalBackendTest : RealtimeTest {
    HttpReply Get(const std::string& path) { return Await(Http::Send({.Url = Servers->Url() + path})); }
};

TEST_F(LocalBackendTest, ServesBundlesByLabelAndTheGameByItsOwnRecords) {
    std::ofstream(Folder / "bundles/catalogue.hash") << "hash";
    EXPECT_EQ(Get("/content/Production/catalogue.hash").Body, "hash");
    EXPECT_EQ(Get("/content/Staging/catalogue.hash").Body, "hash");
    EXPECT_EQ(Get("/content/Production/../accounts.db").Status, 404);

    IServiceProvider* clients = CommonServiceProvider::Provider;
    EXPECT_EQ(FromJson<GameVersionResponse>(Get("/api/auth/gameversion").Body).LatestClientVersion, "1.0.0");
    EXPECT_EQ(CommonServiceProvider::Provider, clients);
}

TEST_F(LocalBackendTest, TheRealtimeServerRefusesWhatACheatWouldSend) {
    RealtimeClient client("http", "127.0.0.1", Servers->Port(), TEST_REALTIME_KEY),
        stranger("http", "127.0.0.1", Servers->Port(), "");
    auto mine = RealtimeIdentity::OfId("device", "my-own-phone"), theirs = RealtimeIdentity::OfId("device", "their-phone");
    EXPECT_THROW(Await(stranger.Authenticate(mine, true)), RealtimeError);
    EXPECT_THROW(Await(client.Authenticate(mine, false)), RealtimeError);
    const std::pair<const char*, std::string> MALFORMED[] = {
        {"device", ""}, {"device", "123456789"}, {"custom", "12345"}, {"custom", "123456 "}, {"custom", std::string(129, 'o')}};
    for (auto& [kind, id] : MALFORMED)
        EXPECT_THROW(Await(client.Authenticate(RealtimeIdentity::OfId(kind, id), true)), RealtimeError) << id;
    RealtimeSession me = *Await(client.Authenticate(mine, true)), they = *Await(client.Authenticate(theirs, true));
    EXPECT_THROW(Await(client.Unlink(me, mine)), RealtimeError) << "the last one";
    Await(client.Link(me, RealtimeIdentity::OfId("custom", "second")));
    EXPECT_THROW(Await(client.Unlink(me, theirs)), RealtimeError);
    EXPECT_THROW(Await(client.Link(me, theirs)), RealtimeError);
    EXPECT_THROW(Await(client.Link(me, RealtimeIdentity::OfToken("google", std::string(4097, 'o')))), RealtimeError);
    RealtimeAccountUpdate update;
    update.display_name = std::string(256, 'o');
    EXPECT_THROW(Await(client.UpdateAccount(me, std::move(update))), RealtimeError);

    auto isRefused = [&](const std::string& token) {
        EXPECT_THROW(Await(client.GetAccount({token})), RealtimeError) << token;
        EXPECT_THROW(Await(RealtimeSocket(&client).Connect({token}, false, 5)), std::runtime_error) << token;
    };
    isRefused("");
    isRefused(they.AuthToken.substr(0, they.AuthToken.rfind('.')) + me.AuthToken.substr(me.AuthToken.rfind('.')));
    Clock::Set(Clock::Now() + 3601);
    isRefused(me.AuthToken);
}

TEST_F(LocalBackendTest, ASeedFixesWhatTheServerDraws) {
    LocalBackend server({.Built = Folder, .Seed = 7});
    server.Handle("/draw",
                  [](const ServerRequest&) -> ServerReply { return {200, std::to_string(Random::Default().NextDouble())}; });
    server.Start();
    Random random(7);
    for (int i = 0; i < 2; i++) {
        Await(Http::Send({.Url = server.Url() + "/api/auth/gameversion"}));
        EXPECT_EQ(Await(Http::Send({.Url = server.Url() + "/draw"})).Body, std::to_string(random.NextDouble()));
    }
}

TEST_F(LocalBackendTest, TenGuildsLiveThereAndTalk) {
    LocalBackend server(
        {.Built = Content::FolderBesideProgram(""), .RealtimeKey = TEST_REALTIME_KEY, .Seed = 1, .HasNeighbours = true});
    server.Start();
    RealtimeClient client("http", "127.0.0.1", server.Port(), TEST_REALTIME_KEY);
    RealtimeSocket socket(&client);
    std::string speaker;
    socket.ReceivedChannelMessage.AddListener([&](const ChannelMessage& message) { speaker = message.sender_id; });
    const RealtimeSession me = *Await(client.Authenticate(RealtimeIdentity::OfId("device", "my-own-phone"), true));
    Await(Http::Send({.Url = server.Url() + "/api/auth/login/" + me.UserId + "/True"}));
    Await(socket.Connect(me, false, 5));
    Await(socket.JoinChat("GLOBAL", ChannelType::Room, true, false));
    Await(socket.WriteChatMessage(RealtimeChat::GLOBAL_ROOM, R"({"Message": "Hello"})"));
    speaker.clear();
    ASSERT_TRUE(RunUntil([&] { return !speaker.empty(); }));
    const std::string profile = Await(Http::Send({.Url = server.Url() + "/api/auth/getprofile/" + speaker})).Body;
    EXPECT_GE(FromJson<PlayerProfileResponse>(profile).UserAccount->UnlockedCharacters().size(), 3u) << profile;
}
