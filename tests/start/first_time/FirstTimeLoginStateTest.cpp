#include "start/first_time/FirstTimeLoginState.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/TextLinks.h"
#include "engine/device/Analytics.h"
#include "engine/device/Device.h"
#include "engine/device/Publisher.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/story/TutorialData.h"
#include "model/story/TutorialGlobalsData.h"
#include "net/NetworkSettings.h"
#include "tests/start/ClientTest.h"
#include "ui/boxes/MessageBoxPanel.h"

struct FirstTimeLoginStateTest : ClientTest {
    /// The records are there, and the player is about to leave the intro chat.
    FirstTimeLoginStateTest() {
        Launch();
        EXPECT_TRUE(PlayUntil([] { return Robot::CanTap("FirstTimeIntroPanel/_skipButton"); }));
        Analytics::First.Events.clear();
        Player = {};
    }
    ~FirstTimeLoginStateTest() override { FirstTimeLoginState::Debug_ForceBlankSceneLoadFailure = false; }

    static auto& Messages() {
        return ServiceLocator::Get<ClientStaticDataManager>()->Get<TutorialGlobalsData>()->_firstTimeMessages;
    }
    void SpoilHomeDownload(Fault fault) {
        fault.Path = NetworkSettings::ContentUrl().substr(Servers.Url().size());
        fault.Path += fault.Path.ends_with('/') ? "home" : "/home";
        Servers.Set(fault);
    }
    bool PlayUntilBox(const std::string& header) {
        return PlayUntil(
            [&] { return Robot::CanTap("MessageBoxPanel/_okButton") && TextAt("MessageBoxPanel/_header") == header; });
    }
    static bool Reported(std::string_view name) {
        return std::ranges::any_of(Analytics::First.Events, [&](auto& event) { return event.Name == name; });
    }
};

TEST_F(FirstTimeLoginStateTest, EachMessageIsShownOnceThenANameIsAskedForUntilOneFits) {
    TutorialData* advice = ServiceLocator::Get<ClientStaticDataManager>()->Get<TutorialData>("advice-smithy");
    advice->_forceHomeStateAndCloseUI = true;  // not heeded on the way home
    Messages().insert(Messages().begin(), {TutorialDataReference(), TutorialDataReference(advice)});
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("NameYourselfPanel/_confirmEditUsernameButton"); }));
    EXPECT_EQ(ServiceLocator::Get<AccountManager>()->UserPrefs()->ViewedTutorials, (Texts{"advice-smithy", "welcome"}));

    auto& name = Robot::At<InputField>("_editUsernameInputField");
    Robot::Type("_editUsernameInputField", "Owls!");  // in place of the proposal
    Robot::Tap("_confirmEditUsernameButton");
    EXPECT_TRUE(WaitForBox().starts_with("Username Invalid"));
    EXPECT_EQ(name.Value(), "Owls!");
    name.SetText("Owls");

    ASSERT_TRUE(PlayUntilBox("Terms and Privacy"));
    EXPECT_EQ(TextAt("MessageBoxPanel/_message"), "By tapping OK, you confirm that you have read carefully and agree to our "
                                                  "<link=\"terms\"><color=yellow>Terms</color></link> and our "
                                                  "<link=\"privacy\"><color=yellow>Privacy Policy</color></link>.");
    for (auto [link, text] : {std::pair("terms", "Play it yourself"), {"privacy", "password"}}) {
        Robot::At<TextLinks>("MessageBoxPanel/_message").OnLinkClicked.Invoke(link);
        Robot::Settle();
        EXPECT_NE(TextAt("MessageBoxPanel/_message").find(text), std::string::npos);
        Robot::Tap("MessageBoxPanel/_okButton");
        ASSERT_TRUE(PlayUntilBox("Terms and Privacy"));
    }
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Account().UserInfo->GuildName, "Owls");
    EXPECT_FALSE(Await(Consent::MustBeShown("", false)));
    EXPECT_FALSE(Robot::Find("FirstTimeBackdropPanel"));
}

TEST_F(FirstTimeLoginStateTest, WhoLeavesAtTheTermsIsAskedAgainAndForNothingElse) {
    ASSERT_TRUE(PlayUntilBox("Terms and Privacy"));
    MessageBoxPanel::ShowMessageBox("Authentication Error", "");  // takes its place
    ASSERT_TRUE(PlayUntilBox("Terms and Privacy"));
    Robot::PressKey(Key::Escape);
    Robot::Run(1);
    EXPECT_TRUE(Robot::CanTap("MessageBoxPanel/_okButton")) << "the back key has agreed for him";
    Launch();
    ASSERT_TRUE(PlayUntilBox("Terms and Privacy"));
    EXPECT_EQ(std::ranges::count(Player.Answered, "NameYourselfPanel"), 0);
    ASSERT_TRUE(PlayUntilHome());
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(std::ranges::count(Player.Answered, "Terms and Privacy"), 0);
}

TEST_F(FirstTimeLoginStateTest, WhoIsQuickerThanTheDownloadWaitsForIt) {
    Messages().clear();
    Consent::Accepted(true, true, 0);
    SpoilHomeDownload({.What = Fault::Slow, .Seconds = 600});
    ASSERT_TRUE(RepeatUntil([] { return Reported("FirstTime_OnIntroComplete_WaitingForDownloadEvent"); },
                            [this] {
                                Player.Act();
                                Frame::Run(0.1);
                            }));
    EXPECT_EQ(TextAt("GameStateLoadingPanel/_loadingText"), "Loading...");
    Servers.Set({});
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Player.Answered, (Texts{"FirstTimeIntroPanel", "NameYourselfPanel"}));
    EXPECT_FALSE(Reported("FirstTime_OnIntroComplete_EndEvent"));
}

TEST_F(FirstTimeLoginStateTest, AFailedDownloadIsToldAfterTheTerms) {
    SpoilHomeDownload({.What = Fault::Refused});
    ASSERT_TRUE(PlayUntilBox("Download Failed"));
    EXPECT_EQ(Player.Answered.back(), "Terms and Privacy");
    EXPECT_TRUE(TookError("asset download status failure"));
    EXPECT_FALSE(PlayUntilHome());
    EXPECT_TRUE(Device::IsQuitting());
}

TEST_F(FirstTimeLoginStateTest, WithoutItsSceneItAsksForARestart) {
    FirstTimeLoginState::Debug_ForceBlankSceneLoadFailure = true;
    ASSERT_TRUE(PlayUntilBox("Assets Failed to Update"));
    EXPECT_TRUE(TookError("Failed to load empty scene"));
    EXPECT_FALSE(Robot::Find("StoryDialogWindow"));
}
