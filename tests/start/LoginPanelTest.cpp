#include "account/AuthenticationResult.h"
#include "account/LoginKeys.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "model/account/UserAccount.h"
#include "tests/start/ClientTest.h"

struct LoginPanelTest : ClientTest {
    void LaunchAtThePanel() {
        Launch();
        Preferences::SetInt(LoginKeys::OneTimeForceLogin, 1);
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("LoginPanel/_guestButton"); }));
    }
};

TEST_F(LoginPanelTest, ABlankIdDoesNothingAndARefusedSignInLeavesThePanelUsable) {
    LaunchAtThePanel();
    EXPECT_TRUE(TextAt("_versionInfo").starts_with(Device::AppVersion() + "  ("));
    Robot::Type("_existingAccountInput", "  ");
    Robot::Tap("_existingButton");
    EXPECT_FALSE(Preferences::Has(LoginKeys::LAST_LOGIN_ID));
    EXPECT_FALSE(Preferences::Has(LoginKeys::SocialPlatformKey));

    Robot::Tap("_googleButton");
    EXPECT_TRUE(WaitForBox().starts_with("Authentication | "));
    ForgetComplaints();
    EXPECT_TRUE(PlayUntilHome());
}

TEST_F(LoginPanelTest, ARefusedIdIsNotKeptAndAPastedOneLosesItsBlanks) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    std::string mine = Account().Id;

    LaunchAtThePanel();
    Robot::Type("_existingAccountInput", "short");
    Robot::Tap("_existingButton");
    EXPECT_TRUE(WaitForBox().starts_with("Authentication | "));
    ForgetComplaints();
    EXPECT_FALSE(Preferences::Has(LoginKeys::LAST_LOGIN_ID));
    ASSERT_EQ(Preferences::GetInt(LoginKeys::SocialPlatformKey), int(SocialPlatformType::Guest));

    LaunchAtThePanel();
    Robot::Type("_existingAccountInput", " " + mine + " ");
    Robot::Tap("_existingButton");
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Account().Id, mine);
}

TEST_F(LoginPanelTest, ANewAccountIsNewWhateverWasTypedBeforeAndGuestComesBackToIt) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    std::string first = Account().Id;

    LaunchAtThePanel();
    Preferences::SetString(LoginKeys::LAST_LOGIN_ID, first);
    Robot::Tap("_createNewCustomAccount");
    EXPECT_FALSE(Robot::Find("_guestButton")) << "one sign-in at a time";
    ASSERT_TRUE(WaitFor("StoryDialogWindow/_skip"));
    std::string second = Account().Id;
    EXPECT_NE(second, first);
    ASSERT_TRUE(PlayUntilHome());

    LaunchAtThePanel();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Account().Id, second);
    EXPECT_EQ(Preferences::GetInt(LoginKeys::SocialPlatformKey), int(SocialPlatformType::Custom));
}
