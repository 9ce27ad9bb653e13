#include "start/first_time/FirstTimeIntroPanel.h"
#include "account/LoginKeys.h"
#include "engine/content/Content.h"
#include "engine/device/Preferences.h"
#include "services/AnalyticsManager.h"
#include "tests/ui/ScreenTest.h"
#include "tutorials/StoryDialogChatMessage.h"

struct FirstTimeIntroPanelTest : ScreenTest {
    FirstTimeIntroPanelTest() {
        Content::UseFolder(Content::FolderBesideProgram());
        ServiceLocator::Bind<AnalyticsManager>(std::make_shared<HierarchyProvider<AnalyticsManager>>());
        Object::Create("analytics")->Add<AnalyticsManager>();
    }
    ~FirstTimeIntroPanelTest() override {
        Preferences::Delete(LoginKeys::OneTimeForceLogin);
        Content::Shutdown();
    }

    void Open() {
        Ui->Open(Intro);
        Robot::Run(0.3f);
    }
    /// A sign a line: `.` while it is typed, `#` once it can be read.
    std::string Chat() const {
        std::string signs;
        for (const auto* line : Intro->Owner().GetAllInChildren<StoryDialogChatMessage>())
            signs += line->IsInTypingState() ? '.' : '#';
        return signs;
    }
    void Prompt() {
        Intro->PromptDownload(12'345'678, [this] { Started++; });
    }

    UIManager* Ui = Make({"FirstTimeIntroPanel"});
    FirstTimeIntroPanel* Intro = Ui->Get<FirstTimeIntroPanel>();
    int Started = 0;
};

TEST_F(FirstTimeIntroPanelTest, TheChatPlaysByItselfAndATapHurriesIt) {
    Open();
    EXPECT_EQ(Chat(), "#") << "nobody types what the system says";
    Robot::Run(1.5f);
    EXPECT_EQ(Chat(), "#.");
    for (const char* expected : {"##", "##.", "###"}) {
        Robot::Tap("_scrollView");
        Robot::Run(0.05f);
        EXPECT_EQ(Chat(), expected);
    }
    EXPECT_FALSE(Robot::Find("_continue"));
    Robot::Run(60);
    EXPECT_GT(Robot::At<Scroll>("_scrollView").Beyond(), 500);
    EXPECT_NEAR(Robot::At<Scroll>("_scrollView").Position(), 1, 0.001);
    Robot::Tap("_continue");
    Robot::Settle();
    EXPECT_EQ(Intro->State(), PanelState::Closed);
}

TEST_F(FirstTimeIntroPanelTest, ItCanBeSkippedOnceTheDownloadIsComplete) {
    Open();
    EXPECT_FALSE(Robot::Find("_skipButton"));
    Intro->SetDownloadComplete(true);
    Robot::Run(1.5f);
    Robot::Tap("_skipButton");
    Robot::Run(1);
    EXPECT_EQ(Chat(), std::string(16, '#')) << "also the line that was being typed, and that only once";
    EXPECT_FALSE(Robot::Find("_skipButton"));
    EXPECT_TRUE(Robot::Find("_continue"));
}

TEST_F(FirstTimeIntroPanelTest, AQuestionWaitsForTheOpeningAndStartsOneDownload) {
    Prompt();
    Open();
    EXPECT_EQ(Robot::At<Text>("_updateText").Value(), "Download size: 12.35MB");
    Robot::Tap("_okButton");
    Robot::Run(60);
    EXPECT_EQ(Started, 1);
    Robot::Tap("_continue");
    EXPECT_EQ(Started, 1);
}

TEST_F(FirstTimeIntroPanelTest, ContinueAnswersAWaitingQuestion) {
    Open();
    Prompt();
    Robot::Run(60);
    EXPECT_FALSE(Robot::Find("_okButton"));
    Robot::Tap("_continue");
    EXPECT_EQ(Started, 1);
    EXPECT_EQ(Preferences::GetInt(LoginKeys::OneTimeForceLogin), 0);
}

TEST_F(FirstTimeIntroPanelTest, RecoveryAnswersItTooAndAsksForTheSignInPanel) {
    Open();
    Prompt();
    Robot::Tap("_recovery");
    EXPECT_EQ(Started, 1);
    EXPECT_EQ(Preferences::GetInt(LoginKeys::OneTimeForceLogin), 1);
    EXPECT_TRUE(Intro->IsOver());
}
