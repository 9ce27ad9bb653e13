/*
 * Plays the client against local servers, with OtherPlayer as a second person in the same global
 * room. SetUp launches the client and goes on to the home screen; a test then opens the chat, lets
 * one side speak and waits until the other shows it. Messages, history and reconnects take time,
 * so checks poll with WaitUntil or Shows, while a fixed Robot::Run leaves time for what must not
 * happen. Faults set on Servers refuse or delay history requests, and stopping them breaks the
 * line.
 */
#include "account/AccountManager.h"
#include "engine/base/Json.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/InputField.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserInfo.h"
#include "model/realtime/ChatMessage.h"
#include "realtime/ChatMessageItem.h"
#include "realtime/SessionManager.h"
#include "tests/start/OtherGuild.h"
#include "ui/Screens.h"

/// Another player in the same room.
struct OtherPlayer : OtherGuild {
    // The base is built first, so its Socket can be used here to join; Room keeps the channel id
    // that Say writes to.
    explicit OtherPlayer(int port)
        : OtherGuild(port)
        , Room(Await(Socket.JoinChat("GLOBAL", ChannelType::Room, true, false))) {}
    void Say(const std::string& words) {
        ChatMessage message;
        message.Message = words;
        Await(Socket.WriteChatMessage(Room, ToJson(message, ClassNames::Left)));
    }

    std::string Room;
};

struct ChatTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    /// Large, once the line is open.
    static void OpenChat() {
        Robot::Tap("_maximizeChatButton");
        ASSERT_TRUE(WaitUntil([] { return Robot::CanTap("_sendButton") && Robot::At<Button>("_sendButton").Interactable(); }));
    }
    // Find goes first, as the line may not be there yet. With several lines the tests count on
    // place meaning the newest.
    static bool Shows(std::string_view place, const std::string& text) {
        return WaitUntil([&] { return Robot::Find(place) && TextAt(place) == text; });
    }
};

TEST_F(ChatTest, OneWritesAndTheOtherReadsItAnswersAndMutesHim) {
    OtherPlayer other(Servers.Port());
    other.Say("Who moved the causeway?");
    ASSERT_TRUE(Shows("_minimizedParent/_message", "Who moved the causeway?"));
    OpenChat();
    ASSERT_TRUE(Shows("_maximizedContent/_message", "Who moved the causeway?"));
    Robot::Type("_inputField", "The mud did.");
    Robot::Tap("_sendButton");
    // Two, because the room also returns his own question to him.
    ASSERT_TRUE(WaitUntil([&] { return other.Heard.size() == 2; }));
    EXPECT_EQ(other.Heard.back(), "The mud did.");
    ASSERT_TRUE(WaitUntil([] { return TextAt("_inputField").empty(); }));

    // Nothing runs between the click and the new text, so the send is still under way; its end
    // must not clear what was typed since.
    Robot::At<InputField>("_inputField").SetText("As always");
    Robot::At<Button>("_sendButton").OnClick.Invoke();
    Robot::At<InputField>("_inputField").SetText("What is typed meanwhile stays");
    ASSERT_TRUE(Shows("_maximizedContent/_message", "As always"));
    Robot::Run(1);
    EXPECT_EQ(TextAt("_inputField"), "What is typed meanwhile stays");

    other.Say("It owes me a boot.");
    ASSERT_TRUE(Shows("_maximizedContent/_message", "It owes me a boot."));
    // Replaces the profile screen with a handler that blocks whoever it is opened for. The old one
    // is put back after the tap, since Screens::Profile outlives this test.
    auto profile = std::exchange(Screens::Profile.Open, [&](const std::string& id, bool) {
        ServiceLocator::Get<AccountManager>()->SetChatUserIdsBlocked(true, id, "Mudlark");
    });
    Robot::Tap("_maximizedContent/_detailsButton");
    Screens::Profile.Open = profile;
    EXPECT_TRUE(ServiceLocator::Get<AccountManager>()->IsChatUserBlocked(other.Session.UserId));
    // His line about the boot was the newest; with him blocked, the player's own is the newest
    // again.
    EXPECT_TRUE(Shows("_maximizedContent/_message", "As always"));
}

TEST_F(ChatTest, WhatTheHistoryHasAlreadyIsNotShownTwice) {
    OpenChat();
    auto* sessionManager = ServiceLocator::Get<SessionManager>();
    // The temporary player is gone at the end of this line, but the channel's history keeps what
    // he said.
    OtherPlayer(Servers.Port()).Say("Who moved the causeway?");
    const auto kept = Await(sessionManager->ChatHistory(sessionManager->GlobalChatChannelId())).value().messages;
    // Two history loads are asked for at once, and below the same message comes in again as if
    // live; one line must remain of it.
    for (int loads = 0; loads < 2; loads++)
        sessionManager->ChatConnectionUpdated.Invoke();
    ASSERT_TRUE(Shows("_maximizedContent/_message", "Who moved the causeway?"));
    RunFramesUntil([] { return !Http::IsBusy(); });
    sessionManager->ChatMessageReceived.Invoke(kept.at(0));
    Robot::Run(1);
    auto lines = [] { return Robot::At("_maximizedContent").Owner().GetAllInChildren<ChatMessageItem>().size(); };
    EXPECT_EQ(lines(), 1u);

    // Blocking somebody loads the history anew. One refusal makes that load fail, and the lines
    // shown before have to survive it.
    Servers.Set({.What = Fault::Refused, .Path = "/v2/channel/", .Times = 1});
    ServiceLocator::Get<AccountManager>()->SetChatUserIdsBlocked(true, "gutterpike", "Gutterpike");
    ASSERT_TRUE(WaitUntil([] { return TookError("RealtimeError"); }));
    Robot::Run(0.1f);
    EXPECT_EQ(lines(), 1u) << "what is known stays";
}

TEST_F(ChatTest, TheSmallOneTellsNewsToTheEndOrNotAtAll) {
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("_minimizedParent/_noMessagesText"); }));
    auto* sessionManager = ServiceLocator::Get<SessionManager>();
    const std::string news = " has taken The King in Arms, and sits on his throne!";
    // Two pieces of news with different ids come before a frame runs: the small chat shows the
    // later one in full and skips the first.
    for (const char* guild : {"Night_Shift", "Old_Fenwick"}) {
        ChannelMessage message;
        message.channel_id = sessionManager->GlobalChatChannelId();
        message.message_id = guild;
        message.content = Format(R"({{"MessageType": 5, "Message": "{0}"}})", guild + news);
        sessionManager->ChatMessageReceived.Invoke(message);
    }
    Robot::Run(0.2f);
    Texts seen;
    for (const ChatMessageItem* line : Robot::At("_minimizedContent").Owner().GetAllInChildren<ChatMessageItem>())
        seen.push_back(line->Owner().GetInChildren<Text>()->Value());
    EXPECT_EQ(seen, Texts{"Old_Fenwick" + news});
}

TEST_F(ChatTest, WhatWasTypedOutlivesTheLine) {
    OpenChat();
    Robot::Type("_inputField", "Half a sentence");
    Servers.Stop();
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("_maximizedConnectionErrorGroup"); }));
    EXPECT_TRUE(TookError("Socket Error: "));
    EXPECT_FALSE(Robot::At<Button>("_sendButton").Interactable());
    Servers.Start();
    ASSERT_TRUE(WaitUntil([] { return !Robot::Find("_maximizedConnectionErrorGroup"); }));
    while (TookError("RealtimeError: "))
        ;  // whatever was just being asked for
    EXPECT_EQ(TextAt("_inputField"), "Half a sentence");
    Robot::Tap("_sendButton");
    EXPECT_TRUE(Shows("_maximizedContent/_message", "Half a sentence"));
    EXPECT_TRUE(WaitUntil([] { return TextAt("_inputField").empty(); }));
}

TEST_F(ChatTest, TheAllianceHasAChannelOfItsOwn) {
    OtherPlayer(Servers.Port()).Say("Who moved the causeway?");
    ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-alliances"] = true; });
    ASSERT_TRUE(Await(ServiceLocator::Get<AccountManager>()->CreateNewAlliance("Night Watch")));
    // Started again so that the client is in the alliance from the beginning; the alliance tab is
    // then chosen without a tap.
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    // The result is ignored, so the test goes on whether or not the relaunch left this error.
    TookError("Socket Error: ");
    EXPECT_TRUE(WaitUntil([] { return Robot::Find("_minimizedParent/_noMessagesText"); }));
    OpenChat();
    EXPECT_TRUE(Robot::At<Toggle>("_allianceChatTab").IsOn());
    Robot::Run(1);
    EXPECT_TRUE(Robot::Find("_noMessagesText"));
    Robot::Type("_inputField", "Quiet here.");
    Robot::Tap("_sendButton");
    EXPECT_TRUE(Shows("_maximizedContent/_message", "Quiet here."));
    // The history answer is held back for 60 seconds, so an empty list doesn't yet mean an empty
    // channel.
    Servers.Set({.What = Fault::Slow, .Path = "/v2/channel/", .Seconds = 60});
    Robot::Tap("_globalChatTab");
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("_noMessagesText")) << "nobody knows yet";
    Servers.Set({});
    EXPECT_TRUE(Shows("_maximizedContent/_message", "Who moved the causeway?"));
}

/// A longer envelope would close the line.
TEST_F(ChatTest, TheLongestTextArrives) {
    OpenChat();
    for (const char* letter : {"\"", "\\", "😀"}) {
        std::string text;
        for (int i = 0; i < 600; i++)
            text += letter;
        ASSERT_TRUE(WaitFor("_sendButton"));
        Robot::At<InputField>("_inputField").SetText(text);
        // The field keeps 500 characters of the 600. Dividing first is exact and cuts between
        // characters: 600 bytes become 500, and the emoji's 2400 bytes, four each, become 2000.
        text.resize(text.size() / 6 * 5);
        EXPECT_EQ(TextAt("_inputField"), text);
        Robot::Tap("_sendButton");
        EXPECT_TRUE(WaitUntil([] { return TextAt("_inputField").empty(); })) << letter;
    }
}
