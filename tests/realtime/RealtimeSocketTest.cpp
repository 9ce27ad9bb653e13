#include "realtime/RealtimeSocket.h"
#include "tests/server/TestServer.h"

/// Says the name of the channel that it is asked for, as it stands, instead of an answer.
struct Parrot : ServerSocket {
    void OnMessage(const std::string& text) override {
        size_t begin = text.find("<") + 1;
        std::string said = text.substr(begin, text.find(">") - begin);
        std::ranges::replace(said, '\'', '"');
        said == "close" ? Close() : Send(said);
    }
};

TEST(RealtimeSocket, ARequestEndsWhateverTheServerSays) {
    LocalServer server;
    server.HandleSocket("/ws", [](const ServerRequest&) { return std::make_shared<Parrot>(); });
    server.Start();
    RealtimeClient client("http", "127.0.0.1", server.Port(), "");
    const struct {
        const char *said, *failure;
        int errors;
    } cases[] = {
        {"{'cid':'1','error':{'code':3,'message':'No'}}", "No", 0},
        {"{'cid':'1'}", "The server named no channel.", 0},
        {"{'cid':'7','channel':{'id':'another'}}", "The server didn't answer in time.", 0},
        {"{'cid':1,'channel':[", "The server didn't answer in time.", 1},
        {"close", "The connection was closed.", 0},
    };
    for (auto& [said, failure, errors] : cases) {
        RealtimeSocket socket(&client);
        socket.AnswerTimeout = std::string_view(failure).ends_with("in time.") ? 0.1 : 5;
        int errorsSeen = 0;
        socket.ReceivedError.AddListener([&](std::string) { errorsSeen++; });
        Await(socket.Connect({}, false, 5));
        try {
            Await(socket.JoinChat(Format("<{0}>", said), ChannelType::Room, true, false));
            ADD_FAILURE() << said;
        } catch (const RealtimeError& error) {
            EXPECT_STREQ(error.what(), failure);
        }
        EXPECT_TRUE(RunUntil([&] { return errorsSeen == errors; })) << said;
    }
}

TEST(RealtimeSocket, AnEnvelopeHoldsOneThing) {
    RealtimeEnvelope envelope;
    envelope.cid = "1";
    envelope.channel_join.emplace().target = "GLOBAL";
    EXPECT_EQ(envelope.Text(), R"({"cid":"1","channel_join":{"target":"GLOBAL","type":1,"persistence":false,"hidden":false}})");
}
