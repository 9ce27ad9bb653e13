/*
 * Drives the chat without a second player: Hear passes made-up messages to SessionManager's
 * ChatMessageReceived, and Say wraps words in the JSON that a chat message consists of. The tests
 * then tap through the large chat and compare what its lines show, which covers the limit on
 * lines, blocking, time labels and text that tries to take up too much room. Robot runs frames
 * between a message and a look at the lines.
 */
#include "realtime/ChatHUD.h"
#include "account/PrefsWrapper.h"
#include "engine/base/DateText.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/device/Preferences.h"
#include "model/realtime/ChatMessage.h"
#include "model/realtime/RealtimeProtocol.h"
#include "realtime/ChatMessageItem.h"
#include "realtime/SessionManager.h"
#include "tests/meta/home/HomeTest.h"
#include "ui/Screens.h"
#include "ui/toasts/ToastPause.h"

using Lines = std::vector<std::string>;

/// The chat alone, and messages as if they had just come.
struct ChatHUDTest : HomeTest {
    ChatHUDTest() {
        // Unblocking a player asks for a yes in this panel.
        Make({"ConfirmYesNoPanel"});
        SignIn();
        Chat = Templates::Instantiate("ChatHUD", &Canvas::Screen().Owner())->Get<ChatHUD>();
        Chat->Owner().MoveToFirst();  // boxes lie over it
        Chat->Init();
        Robot::Settle();
    }

    void Hear(const std::string& content, const std::string& sender = "mudlark", int code = 0, double age = 0) {
        ChannelMessage message;
        // A fresh id for each message, so that none is taken for one already shown.
        message.message_id = std::to_string(++Heard);
        message.sender_id = sender;
        message.code = code;
        message.content = content;
        message.create_time = DateText(NOW - age, "yyyy-MM-ddTHH:mm:ssZ");
        ServiceLocator::Get<SessionManager>()->ChatMessageReceived.Invoke(message);
    }
    void Say(const std::string& words, int type = 0, const std::string& sender = "mudlark", double age = 0) {
        // Doubled braces come out as single ones. The words go in unescaped, so they must hold no
        // quote, backslash or line break. The sender serves as id and, between bold tags, as name.
        Hear(Format(R"({{"SenderDisplayName": "<b>{0}</b>", "MessageType": {1}, "Message": "{2}"}})", sender, type, words),
             sender, 0, age);
    }
    static void Enlarge() {
        Robot::Tap("_maximizeChatButton");
        Robot::Settle();
    }
    /// What the large chat shows, from top to bottom.
    static Lines Shown() {
        Robot::Run(0.05f);
        Lines lines;
        for (ChatMessageItem* line : Robot::At("_maximizedContent").Owner().GetAllInChildren<ChatMessageItem>())
            for (Text* text : line->Owner().GetAllInChildren<Text>())
                if (text->Owner().Name() == "_message" || text->Owner().Name() == "_systemMessage")
                    lines.push_back(text->Value());
        return lines;
    }

    ChatHUD* Chat;
    int Heard = 0;
};

TEST_F(ChatHUDTest, KeepsTheNewestAndShowsThemAtTheEnd) {
    Enlarge();
    // Fifty lines are kept, so of 60 messages 1 to 10 are dropped and 11 leads.
    for (int i = 1; i <= 60; i++)
        Say(std::to_string(i));
    Lines shown = Shown();
    ASSERT_EQ(shown.size(), 50u);
    EXPECT_EQ(shown.front(), "11");
    EXPECT_EQ(shown.back(), "60");
    Robot::Run(0.1f);
    EXPECT_EQ(Robot::At<Scroll>("_maximizeScrollRect").Position(), 1);
}

TEST_F(ChatHUDTest, NoNoticeCoversWhatOneReadsThere) {
    EXPECT_FALSE(ToastHold::IsAny());
    Enlarge();
    EXPECT_TRUE(ToastHold::IsAny());
    Robot::Tap("_minimizeChatButton");
    EXPECT_FALSE(ToastHold::IsAny());
}

TEST_F(ChatHUDTest, HidesWhatThePlayerDoesntWantToHear) {
    Enlarge();
    Say("Hello");
    Say("Mudlark has recruited Morwen!", 2);
    Say("The server restarts", 1, "gutterpike");
    Say("BUY A BRIDGE", 0, "gutterpike");
    // Neither of these two becomes a line: one has a code other than 0, the other is no JSON and
    // is logged as an error.
    Hear("{}", "mudlark", 3);
    Hear("what a proxy says");
    EXPECT_EQ(Shown(), (Lines{"Hello", "Mudlark has recruited Morwen!", "The server restarts", "BUY A BRIDGE"}));
    EXPECT_TRUE(TookError("JSON"));

    // Blocking takes away the sender's chat line but not his message of type 1.
    Account->SetChatUserIdsBlocked(true, "gutterpike", "Gutterpike");
    EXPECT_EQ(Shown(), (Lines{"Hello", "Mudlark has recruited Morwen!", "The server restarts"})) << "and reads nothing again";

    Robot::Tap("_optionsButton");
    Robot::Settle();
    Robot::Tap("_gachaToggle/_buttonToggle");
    EXPECT_EQ(Account->UserPrefs()->BlockedChatMessageTypes, std::vector<int>{2});
    Robot::Tap("_blockedUserItems/_button");
    Robot::Settle();
    Robot::Tap("ConfirmYesNoPanel/_yesButton");
    Robot::Settle();
    EXPECT_FALSE(Robot::Find("_blockedUserItems"));
    Robot::PressKey(Key::Escape);
    Robot::Settle();
    // The bridge line is back although nobody sent it again, so blocked messages are hidden, not
    // dropped; the recruit line, of type 2, is gone.
    EXPECT_EQ(Shown(), (Lines{"Hello", "The server restarts", "BUY A BRIDGE"}));
}

TEST_F(ChatHUDTest, NamesAndWordsAreShownAsTheyWereWritten) {
    Build(Screens::Profile, "profile");
    Enlarge();
    Say("<size=400%>Big</size>", 0, "mudlark", 90);
    Robot::Run(0.05f);
    EXPECT_EQ(TextAt("_maximizedContent/_username"), "<b>mudlark</b>");
    // 90 seconds are one and a half minutes, shown as 2.
    EXPECT_EQ(TextAt("_maximizedContent/_timeStamp"), "2m ago");
    EXPECT_LT(Robot::At("_maximizedContent/_message").Place().Height, 100);
    Clock::Stop(NOW + 3600);
    // No message comes in, so the line has to renew its label by itself; its age is now at least
    // 3690 seconds.
    Robot::Run(11);
    EXPECT_EQ(TextAt("_maximizedContent/_timeStamp"), "1h ago");
    Robot::Tap("_maximizedContent/_detailsButton");
    EXPECT_EQ(Taken, Lines{"profile mudlark yes"});
}

TEST_F(ChatHUDTest, NobodyFillsTheScreenWithOneLine) {
    auto* line = Templates::Instantiate("ChatLine", &Canvas::Screen().Owner())->Get<ChatMessageItem>();
    auto height = [&](std::string name, std::string words) {
        ChatMessage message;
        message.SenderDisplayName = std::move(name);
        message.Message = std::move(words);
        line->Init({}, message);
        Robot::Run(0.05f);
        return line->Owner().Get<Widget>()->Place().Height;
    };
    const float usual = height("Mudlark", "Hello");
    // Without this the comparisons below would also hold for a line with no height at all.
    EXPECT_GT(usual, 0);
    EXPECT_EQ(height("Mudlark", "Hello" + std::string(500, '\n') + "you"), usual);
    EXPECT_EQ(height(std::string(3000, 'W'), "Hello"), usual);
}
