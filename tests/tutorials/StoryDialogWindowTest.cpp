/*
 * Drives the story window by taps and by time, and reads the chat back as a short string of signs.
 * The fixture gives the welcome story three lines with known timing; Show opens it, After taps a
 * button and answers with the new chat. The tests then look at what a story leaves behind: the
 * viewed list, the analytics events, the home screen and loaded films. Reading a story again as a
 * mere story must leave none of the marks that a tutorial does.
 */
#include "tutorials/StoryDialogWindow.h"
#include "account/PrefsWrapper.h"
#include "engine/base/Files.h"
#include "engine/content/Content.h"
#include "engine/device/Analytics.h"
#include "engine/render/Gl.h"
#include "model/story/TutorialData.h"
#include "tests/meta/yard/YardTest.h"
#include "tests/server/TestServer.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Reopen.h"

struct StoryDialogWindowTest : YardTest {
    StoryDialogWindowTest() {
        // The events are shared by the whole program, so those of earlier tests must go before
        // Confirmations counts.
        Analytics::First = {};
        Story._storyDialogMessage.resize(3);
        for (auto& line : Story._storyDialogMessage) {
            // One second of typing and two of waiting make a line take three seconds, which the
            // timing below is built on.
            line->_typingAnimationDuration = 1;
            line->_delayUntilNextMessage = 2;
        }
    }

    void Show(const TutorialData* tutorial) {
        Reopen<StoryDialogWindow>()->Init(tutorial);
        // Puts the checks that follow in the middle of a second rather than at its edge, where a
        // small delay could tip them.
        Robot::Run(0.4f);
    }
    /// A sign a line, `.` while it is typed and `#` once it can be read; then OK when that is offered.
    std::string Chat() const {
        std::string signs;
        for (const auto* line : Window->Owner().GetAllInChildren<StoryDialogChatMessage>())
            signs += line->IsInTypingState() ? '.' : '#';
        return signs + (Robot::Find("StoryDialogWindow/_okButton") ? "OK" : "");
    }
    std::string After(const std::string& button) {
        Robot::Tap("StoryDialogWindow/" + button);
        // Far shorter than the typing time of a second, so what has changed came from the tap and
        // not from the clock.
        Robot::Run(0.05f);
        return Chat();
    }
    static ptrdiff_t Confirmations() {
        return std::ranges::count_if(Analytics::First.Events, [](auto& event) { return event.Name == "TutorialConfirmation"; });
    }
    const Texts& Viewed() const { return Account->UserPrefs()->ViewedTutorials; }

    StoryDialogWindow* Window = Ui->Get<StoryDialogWindow>();
    // A reference to the record itself, so the window sees what a test changes in it.
    TutorialData& Story = *Records->Get<TutorialData>("welcome");
};

TEST_F(StoryDialogWindowTest, LinesComeInTheirTimeAndOkMarksTheStoryViewed) {
    Show(&Story);
    // Read at 0.4, 1.4, 2.4 seconds and so on. The first line is typed until 1, the second begins
    // at 3 and is read at 3.4 as typing, the third begins at 6, and at 7.4 it can be read and OK
    // appears.
    for (const char* expected : {".", "#", "#", "#.", "##", "##", "##.", "###OK"}) {
        EXPECT_EQ(Chat(), expected);
        Robot::Run(1);
    }
    EXPECT_FALSE(Window->AlreadyViewed());
    After("_okButton");
    // The window is still fading after the tap on OK, so this is a second ending of the same
    // story.
    Window->OnEndStoryWindow();
    EXPECT_TRUE(Window->AlreadyViewed());
    EXPECT_EQ(Viewed(), Texts{"welcome"});
    EXPECT_EQ(Confirmations(), 1) << "a second tap while it fades counts for nothing";

    Show(&Story);
    EXPECT_EQ(Window->State(), PanelState::Closed) << "the same story again ends at once";
    // Nothing is shown the second time, yet the confirmation is sent again.
    EXPECT_EQ(Confirmations(), 2);
}

TEST_F(StoryDialogWindowTest, TapsHurryItAndLinesThatAreMissingAreLeftOut) {
    // An empty entry between the second and third lines. It must take up neither a sign nor a tap.
    Story._storyDialogMessage.emplace(Story._storyDialogMessage.begin() + 2);
    Show(&Story);
    // A tap on the continue button reveals the line being typed and begins the next one, while a
    // tap on the scroll view only ends the typing.
    EXPECT_EQ(After("_continueButton"), "#.");
    EXPECT_EQ(After("_scrollView"), "##");
    EXPECT_EQ(After("_continueButton"), "##.");
    EXPECT_EQ(After("_continueButton"), "###OK");
}

TEST_F(StoryDialogWindowTest, TheNextStoryMayBeginWhileTheLastOneFades) {
    Show(&Story);
    EXPECT_EQ(After("_skip"), "###OK");
    // Opens the next story from within the closing of the last. One shot is enough, as a lasting
    // listener would open it again whenever the window closes.
    Window->OnPanelClose.AddListenerOneShot(
        [&] { Reopen<StoryDialogWindow>()->Init(Records->Get<TutorialData>("advice-smithy")); });
    After("_okButton");
    Robot::Run(0.5f);
    // The end of the old fade must not close the new story.
    EXPECT_EQ(Window->State(), PanelState::Open);
    EXPECT_EQ(Robot::At<Text>("StoryDialogWindow/_titleText").Value(), "The Smithy");
    EXPECT_EQ(Chat(), ".");
}

TEST_F(StoryDialogWindowTest, ReadingItAgainChangesNothing) {
    // Both flags are set so that a window which still heeded either of them would bring up the
    // home screen and fail below.
    Story._forceHomeStateAndCloseUI = Story._forceHomeStateAndCloseUIAfterViewed = true;
    Reopen<StoryDialogWindow>()->InitStoryWithoutTutorialFunctionality(&Story);
    Robot::Run(0.4f);
    After("_skip");
    After("_okButton");
    EXPECT_NE(Window->State(), PanelState::Open);
    EXPECT_FALSE(Home->Active());
    EXPECT_EQ(Viewed(), Texts{});
    EXPECT_EQ(Confirmations(), 0);
}

TEST_F(StoryDialogWindowTest, AStoryMayCallThePlayerHomeAndCloseAllButItself) {
    Story._forceHomeStateAndCloseUI = true;
    MessageBoxPanel::ShowMessageBox("In", "the way");
    Show(&Story);
    // Home takes several steps to load, so its state means nothing before that is over.
    StepUntil([&] { return !Home->Loading(); });
    EXPECT_TRUE(Home->Active());
    EXPECT_FALSE(Robot::Find("MessageBoxPanel"));
    EXPECT_EQ(Window->State(), PanelState::Open);
}

TEST_F(StoryDialogWindowTest, APictureGrowsAtATapAndWordsStandForOneThatIsMissing) {
    Story._storyDialogMessage.resize(2);
    // This line has to fall back on its message text, while the next one has a picture that can be
    // enlarged.
    Story._storyDialogMessage[0]->_inChatImage = {"pictures/missing"};
    Story._storyDialogMessage[1]->_inChatImage = {"pictures/start/title"};
    Story._storyDialogMessage[1]->_messageType = ChatMessageType::System;
    Show(&Story);
    After("_skip");
    Robot::Settle();
    EXPECT_EQ(Robot::At<Text>("StoryDialogWindow/_message").Value(), Story._storyDialogMessage[0]->_message);
    After("_imageEnlageButton");
    Robot::Settle();
    EXPECT_EQ(Robot::At("_largeInChatImage").Description(), " pictures/start/title");
    After("_largeInChatImageButton");
    Robot::Settle();
    EXPECT_FALSE(Robot::Find("_largeInChatImage"));
}

TEST_F(StoryDialogWindowTest, AFilmPlaysOnceItsLineIsRevealedAndGoesWithIt) {
    // Without graphics no film can be played, so the test ends here if they do not start.
    ASSERT_TRUE(Gl::Start());
    std::filesystem::path folder = TemporaryFolder();
    WriteFile(folder / "films/red.webm", TestFile("engine/canvas/RedThenBlue.webm"));
    Content::UseFolder(folder);
    AssetReference film{"films/red"};
    Story._storyDialogMessage[0]->_inChatVideo = {"films/missing"};
    Story._storyDialogMessage[2]->_inChatVideo = film;
    Show(&Story);
    After("_skip");
    auto players = Window->Owner().GetAllInChildren<VideoPlayer>();
    // Only the first and third lines name a film, so there are two players, and players[1] belongs
    // to the third line.
    ASSERT_EQ(players.size(), 2u);
    StepUntil([&] { return players[1]->IsPlaying(); });
    EXPECT_TRUE(TookError("failed to load video asset: "));
    After("_okButton");
    Robot::Run(1);
    // The film must be let go along with the window, not merely hidden.
    EXPECT_EQ(Content::StateOf(film), AssetState::NotLoaded);
    std::filesystem::remove_all(folder);
}
