/*
 * Sends raw realtime envelopes to the test server over a WebSocket and checks the answers, the
 * history that is kept and when the line is closed. The fixture first signs in over HTTP, stores
 * an account for that user, starts listening and then connects. Whatever comes in is appended to
 * one list in order of arrival, and answers are picked out of it by their cid, so the tests can
 * also check what came unasked and in which order. Accounts and groups are prepared by opening the
 * same database file a second time.
 */
#include "engine/base/DateText.h"
#include "engine/base/Json.h"
#include "engine/socket/WebSocket.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserInfo.h"
#include "server/GameServer.h"
#include "tests/realtime/RealtimeTest.h"

/// What goes over the line, as it is.
struct RealtimeServerTest : RealtimeTest {
    // Runs after the members below are initialised in the order of their declaration: Client has
    // to stand before Me, which signs in through it. The listener is added before Connect, so
    // nothing that arrives early is lost.
    RealtimeServerTest() {
        UserAccount account;
        account.Id = Me.UserId;
        account.UserInfo.Edit().GuildName = "Ravens";
        GameServer(Folder / "accounts.db").Store(account);
        Line.MessageReceived.AddListener([this](const std::string& text) { Heard.push_back(FromJson<RealtimeEnvelope>(text)); });
        Connect();
    }
    void Connect() { Await(Line.Connect(Client.SocketUrl(Me, false), 5)); }
    /// Answers the reply.
    RealtimeEnvelope Ask(const std::string& request) {
        // Heard is never emptied, so a number used twice would find the older answer. The first
        // request goes out as {"cid":"1",...}.
        const std::string cid = std::to_string(++Asked);
        Line.Send(Format(R"({{"cid":"{0}",{1}}})", cid, request));
        auto isAnswer = [&](const RealtimeEnvelope& envelope) { return envelope.cid == cid; };
        EXPECT_TRUE(RunUntil([&] { return std::ranges::any_of(Heard, isAnswer); })) << request;
        return *std::ranges::find_if(Heard, isAnswer);
    }
    RealtimeEnvelope Say(const std::string& channel, const std::string& content) {
        // ToJson makes the content a JSON string: what goes over the line is JSON text quoted
        // within JSON.
        return Ask(Format(R"("channel_message_send":{{"channel_id":"{0}","content":{1}}})", channel, ToJson(content)));
    }

    RealtimeClient Client{"http", "127.0.0.1", Servers->Port(), TEST_REALTIME_KEY};
    RealtimeSession Me = *Await(Client.Authenticate(RealtimeIdentity::OfId("device", "my-own-phone"), true));
    WebSocket Line;
    std::vector<RealtimeEnvelope> Heard;
    int Asked = 0;
};

TEST_F(RealtimeServerTest, OneHearsHimselfBeforeTheAcknowledgement) {
    RealtimeEnvelope joined = Ask(R"("channel_join":{"target":"GLOBAL","type":1,"persistence":true})");
    ASSERT_TRUE(joined.channel);
    EXPECT_EQ(joined.channel->self.user_id, Me.UserId);
    // The presence event and the answer to the join. Later indexes build on this count: the
    // message comes at 2 and its acknowledgement at 3.
    ASSERT_EQ(Heard.size(), 2u);
    EXPECT_TRUE(Heard[0].channel_presence_event) << "unasked";

    // The quarter of a second shows that create_time keeps fractions, and it is exact in binary,
    // so it can be compared for equality.
    Clock::Stop(1'000'000'000.25);
    // Compared as text, so the order of the keys and the lack of spaces count. The name comes from
    // the stored account, and the role, portrait and title that the sender claims become null.
    const std::string content =
        R"({"SenderDisplayName":"Ravens","Role":null,"PortraitId":null,"TitleId":null,"MessageType":0,"Message":"He said \"no\""})";
    EXPECT_TRUE(Say(joined.channel->id, R"({"SenderDisplayName": "Mudlark", "Role": "The Owls", "PortraitId": "owl",
                                            "TitleId": "novice", "Message": "He said \"no\""})")
                    .channel_message_ack);
    ASSERT_EQ(Heard.size(), 4u);
    ASSERT_TRUE(Heard[2].channel_message);
    EXPECT_EQ(Heard[2].channel_message->content, content) << "nobody writes as somebody else";
    EXPECT_EQ(ReadDate(Heard[2].channel_message->create_time), Clock::Now());

    EXPECT_TRUE(Say(joined.channel->id, "\"Hello\"").error) << "no object";
    EXPECT_TRUE(Say(joined.channel->id, R"({"MessageType":{}})").error) << "no message";
    EXPECT_TRUE(Say(joined.channel->id, R"({"MessageType":1,"Message":"Send me your gems"})").error) << "he isn't the game";
    // The three refused messages have left nothing in the history. The kept text has the same
    // values as the sent one, but shorter keys come first and a space follows each colon and
    // comma.
    auto kept = Await(Client.ListChannelMessages(Me, joined.channel->id, 25, false)).messages;
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(
        kept[0].content,
        R"({"Role": null, "Message": "He said \"no\"", "TitleId": null, "PortraitId": null, "MessageType": 0, "SenderDisplayName": "Ravens"})");
    GameServer(Folder / "accounts.db").Data.Run("DELETE FROM account");
    EXPECT_TRUE(Say(joined.channel->id, "{}").error) << "nor as nobody";
}

TEST_F(RealtimeServerTest, WhatIsTooLongOrNoJsonClosesTheLine) {
    const std::string ping = R"({"cid":"1","ping":{}})";
    // Spaces after the object are still valid JSON, so length alone decides: the ping has 21
    // bytes, and 4075 spaces make it 4096, which is answered. One more byte closes the line.
    Line.Send(ping + std::string(4096 - ping.size(), ' '));
    ASSERT_TRUE(RunUntil([&] { return !Heard.empty(); }));
    for (const std::string& text : {ping + std::string(4097 - ping.size(), ' '), std::string("hello")}) {
        Line.Send(text);
        EXPECT_TRUE(RunUntil([&] { return !Line.IsOpen(); }));
        Connect();
    }
}

TEST_F(RealtimeServerTest, AGroupsHistoryTellsWhoJoined) {
    // The membership is written straight into the database, since joining the channel of a group
    // that one doesn't belong to is refused, as "strangers" shows below.
    GameServer(Folder / "accounts.db").Groups.Put({Me.UserId, "watch", AllianceRole::Member, 0, 0, true});
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(Ask(R"("channel_join":{"target":"watch","type":3,"persistence":true})").channel->id, "3.watch..");
    auto kept = Await(Client.ListChannelMessages(Me, "3.watch..", 25, false)).messages;
    // Two joins, but one entry.
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(kept[0].code, 3);
    EXPECT_EQ(kept[0].content, "{}");
    EXPECT_TRUE(Ask(R"("channel_join":{"target":"strangers","type":3})").error);
}
