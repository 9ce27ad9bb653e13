#include "model/account/AccountProgressInfo.h"
#include "model/account/UserInfo.h"
#include "model/characters/Character.h"
#include "model/realtime/ChatMessage.h"
#include "server/NeighbourTalk.h"
#include "tests/server/GameServerTest.h"
#include "tests/server/TestServer.h"

static const char* const FILE_TEXT = R"({"People": [
    {"Id": "a", "Name": "Mudlark", "Title": "novice", "Portrait": "owl", "Level": 7, "Heroes": {"unit-2": 7, "unit-1": 3},
     "Greets": "Evening.", "Says": ["One", "Two"]},
    {"Id": "b", "Name": "Old_Fenwick", "Level": 3, "Greets": "You again.", "Says": ["Three"]}], "Alliances": []})";

struct NeighboursTest : GameServerTest {
    NeighboursTest() { std::ofstream(Folder / "neighbours.json") << FILE_TEXT; }
    ~NeighboursTest() override { std::filesystem::remove_all(Folder); }

    /// What is said in so many seconds, after somebody has said that.
    std::vector<std::string> Listen(int seconds, const std::string& greeting = {}, int seed = 1) {
        RealtimeChat chat(Server.Data, [](auto&, auto&) { return true; });
        Neighbours neighbours(Folder / "neighbours.json");
        NeighbourTalk talk(neighbours, chat, seed);
        std::vector<std::string> heard;
        int second = 0;
        chat.Listener = [&](const ChannelMessage& message) {
            heard.push_back(Format("{0} {1}: {2}", second, message.sender_id, FromJson<ChatMessage>(message.content).Message));
            talk.Hear(message);
        };
        for (; second < 100; second++)
            talk.GoOn(second);
        EXPECT_EQ(heard.size(), 0u) << "nobody is there";
        RealtimeChat::Presence player{nullptr, {}};
        chat.Arrive(&player);
        talk.GoOn(second);
        heard.clear();
        if (!greeting.empty())
            chat.Say("me", RealtimeChat::GLOBAL_ROOM, Format(R"({{"Message": "{0}"}})", greeting));
        for (int end = second + seconds; second < end; second++)
            talk.GoOn(second);
        return heard;
    }

    const std::filesystem::path Folder = TemporaryFolder();
};

TEST_F(NeighboursTest, AFileThatDoesntAddUpIsRefused) {
    for (auto& [text, fault] : std::vector<std::pair<const char*, const char*>>{
             {R"({"People": [{"Name": "Mudlark"}]})", "Mudlark has nothing to say"},
             {R"({"Alliances": [{"Name": "Owls", "Neighbours": ["Mudlark"]}]})", "Owls names an unknown Mudlark"}}) {
        std::ofstream(Folder / "neighbours.json") << text;
        try {
            Neighbours neighbours(Folder / "neighbours.json");
            ADD_FAILURE() << "read " << text;
        } catch (const std::runtime_error& found) {
            EXPECT_TRUE(std::string_view(found.what()).ends_with(fault)) << found.what();
        }
    }
}

TEST_F(NeighboursTest, TheyHaveAccountsLikeAnybody) {
    Neighbours(Folder / "neighbours.json").MoveIn(Server);
    auto account = Server.Find("a");
    ASSERT_TRUE(account);
    EXPECT_EQ(account->UserInfo->GuildName, "Mudlark");
    EXPECT_EQ(account->AccountProgress->AccountLevel, 7);
    ASSERT_EQ(account->Characters->size(), 2u);
    EXPECT_EQ(account->Characters->at(0)->CurrentLevel, 7);
}

TEST_F(NeighboursTest, OneOfThemSaysSomethingEveryHalfMinute) {
    const auto heard = Listen(600);
    EXPECT_GE(heard.size(), 14u);
    EXPECT_LE(heard.size(), 31u);
    EXPECT_EQ(heard, Listen(600));
    EXPECT_NE(heard, Listen(600, {}, 2));
}

TEST_F(NeighboursTest, TheyAnswerWhoGreets) {
    auto answers = [&](const std::string& words) { return int(Listen(10, words).size()) - 1; };
    EXPECT_EQ(answers("Good evening, all!"), 1);
    EXPECT_EQ(answers("What is this?"), 0) << "this is no hi";
    EXPECT_TRUE(Listen(10, "hello Old_Fenwick").back().ends_with("b: You again."));
}
