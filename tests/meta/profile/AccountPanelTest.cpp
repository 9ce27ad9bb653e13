#include "meta/profile/AccountPanel.h"
#include "account/AccountManager.h"
#include "account/AuthenticationResult.h"
#include "account/LoginKeys.h"
#include "engine/device/Notifications.h"
#include "engine/device/Preferences.h"
#include "engine/device/SignIn.h"
#include "meta/profile/ProfilePortraitSlotButton.h"
#include "meta/profile/ProfileTitleSlotButton.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "realtime/SessionManager.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"

struct AccountPanelTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        SignIn::LocalFacebook = {};
        SignIn::LocalFacebook.Refuses = false;
        Screens::Account();
        ASSERT_TRUE(WaitFor("AccountPanel/_facebookButton"));
    }
    // LocalFacebook is static and outlives the test, so it is put back even when a test ends
    // early.
    void TearDown() override { SignIn::LocalFacebook = {}; }
    // Waits for the box, compares it as "header | message", then closes it. The half second lets
    // it go away, so that a later look for a box can't find this one.
    static void TakeBox(const std::string& expected) {
        EXPECT_EQ(WaitForBox(), expected);
        Robot::Tap("MessageBoxPanel/_okButton");
        Robot::Run(0.5f);
    }
    template <class Slot> static std::vector<Slot*> Slots() { return Robot::At("AccountPanel").Owner().GetAllInChildren<Slot>(); }
};

TEST_F(AccountPanelTest, AnAccountIsLinkedAndUnlinkedOnce) {
    Robot::Tap("AccountPanel/_facebookButton");
    TakeBox("Link Success | Account was successfully linked.");
    EXPECT_EQ(Preferences::GetInt(LoginKeys::SocialPlatformKey), int(SocialPlatformType::Facebook));
    ASSERT_TRUE(WaitFor("AccountPanel/_facebookUnlinkButton"));
    EXPECT_FALSE(Robot::Find("AccountPanel/_googleGroup") || Robot::Find("AccountPanel/_gamecenterGroup"));

    // Both clicks go straight to the button with no frame run between them, as from a quick double
    // tap. Only one may count: after the first box is closed no second one may stand there, and
    // the platform must be Guest.
    const Ref<Button> unlink = &Robot::At<Button>("AccountPanel/_facebookUnlinkButton");
    unlink->OnPointerClick({});
    unlink->OnPointerClick({});
    TakeBox("Unlink Success | Account was successfully unlinked.");
    EXPECT_FALSE(Robot::Find("MessageBoxPanel"));
    EXPECT_EQ(Preferences::GetInt(LoginKeys::SocialPlatformKey), int(SocialPlatformType::Guest));
    EXPECT_TRUE(WaitFor("AccountPanel/_facebookButton"));

    SignIn::LocalFacebook.Refuses = true;
    Robot::Tap("AccountPanel/_facebookButton");
    // Only the beginning is compared, as the message goes on after it.
    EXPECT_TRUE(WaitForBox().starts_with("Authentication Error | Account authentication had a problem. "));
    ForgetComplaints();
}

TEST_F(AccountPanelTest, FaceAndTitleAreChosenAmongThoseThatHeOwns) {
    Robot::Tap("AccountPanel/_portraitEditButton");
    Robot::Run(0.5f);
    ASSERT_EQ(Slots<ProfilePortraitSlotButton>().size(), 4u);
    // Forgets the calls made so far, so that the empty list below proves that OK without a choice
    // sends nothing to the server.
    Servers.TakeCalls();
    Robot::Tap("AccountPanel/_editPotraitOkButton");
    Robot::Run(0.5f);
    EXPECT_TRUE(Servers.TakeCalls().empty()) << "nothing was chosen";

    Robot::Tap("AccountPanel/_portraitEditButton");
    Robot::Run(0.5f);
    ProfilePortraitSlotButton* owl = Slots<ProfilePortraitSlotButton>().back();
    // The slots are alike, so the wanted one gets a name of its own that Robot::Tap can find.
    owl->Owner().SetName("owl");
    Robot::Tap("owl/_button");
    Robot::Tap("AccountPanel/_editPotraitOkButton");
    // The account changes first and the picture on the page follows, hence the short run before
    // the picture is compared.
    ASSERT_TRUE(WaitUntil([] { return Account().UserInfo->UserIcon == "portrait-owl"; }));
    Robot::Run(0.1f);
    EXPECT_EQ(Robot::At<Image>("AccountPanel/_portraitImage").PicturePath(), "pictures/profile/Owl");

    // The first round puts a title on and the second takes it off again, through the slot that
    // carries no title data. That is why Title() is tested before its _guid is read.
    for (const char* title : {"title-hearthkeeper", ""}) {
        Robot::Tap("AccountPanel/_editUsernameButton");
        Robot::Run(0.5f);
        Robot::Tap("AccountPanel/_changeTitleButton");
        Robot::Run(0.5f);
        for (ProfileTitleSlotButton* slot : Slots<ProfileTitleSlotButton>())
            if ((slot->Title() ? slot->Title()->_guid : "") == title)
                slot->Owner().SetName("wanted");
        Robot::Tap("wanted/_button");
        Robot::Tap("AccountPanel/_editTitleOkButton");
        EXPECT_TRUE(WaitUntil([&] { return Account().UserInfo->UserTitle == title; }));
    }
}

TEST_F(AccountPanelTest, TheBackKeyClosesTheSmallMenuOrTheBoxForTheNameAndThePageLast) {
    // In the first round the small menu itself is the thing to close, and its button can be tapped
    // at once. In the second the button belongs to the box for the name, which needs one more tap
    // to open. Each time a single Escape must bring back the page with its edit button within
    // reach.
    for (const char* opened : {"AccountPanel/_changeUserNameButton", "NameYourselfPanel/_confirmEditUsernameButton"}) {
        Robot::Tap("AccountPanel/_editUsernameButton");
        Robot::Run(0.5f);
        if (!Robot::CanTap(opened))
            Robot::Tap("AccountPanel/_changeUserNameButton");
        Robot::Run(0.5f);
        ASSERT_TRUE(Robot::CanTap(opened));
        Robot::PressKey(Key::Escape);
        Robot::Run(0.5f);
        EXPECT_FALSE(Robot::Find(opened));
        ASSERT_TRUE(Robot::CanTap("AccountPanel/_editUsernameButton")) << Player::Sees();
    }
    Robot::PressKey(Key::Escape);
    EXPECT_TRUE(WaitUntil(Player::IsAtHome));
}

TEST_F(AccountPanelTest, AGuestIsWarnedTwiceBeforeHeLeaves) {
    Robot::Tap("AccountPanel/_resetButton");
    Robot::Run(0.5f);
    EXPECT_EQ(TextAt("ConfirmYesNoPanel/_header"), "Are you sure?");
    Robot::Tap("ConfirmYesNoPanel/_yesButton");
    // Both questions use the same panel, so the first needs time to give way before the header is
    // read again.
    Robot::Run(1);
    EXPECT_EQ(TextAt("ConfirmYesNoPanel/_header"), "Warning");
    Robot::Tap("ConfirmYesNoPanel/_yesButton");
    EXPECT_TRUE(PlayUntil([] { return Robot::CanTap("LoginPanel/_guestButton"); })) << "and he is asked who he is";
    EXPECT_TRUE(Notifications::Local.Known.empty()) << "the phone would tell of a guild that has gone";
}

TEST_F(AccountPanelTest, WhoCanComeBackByAppleIsNoGuest) {
    AuthenticationResult apple;
    apple.AuthId = "an-apple";
    ASSERT_TRUE(Await(ServiceLocator::Get<SessionManager>()->LinkAccount(SocialPlatformType::AppleSignIn, apple, false)));
    // The account was linked through the SessionManager and not by the page's own buttons, so the
    // page is told to show it anew.
    Robot::At<AccountPanel>("AccountPanel").UpdateVisuals();
    ASSERT_TRUE(WaitFor("AccountPanel/_facebookButton"));
    Robot::Tap("AccountPanel/_resetButton");
    Robot::Run(0.5f);
    Robot::Tap("ConfirmYesNoPanel/_yesButton");
    bool isWarned = false;
    EXPECT_TRUE(PlayUntil([&] {
        // Looks at every step and remembers a warning even if it has gone by the end. The panel is
        // looked for first, so its header is read only while it is there.
        isWarned |= Robot::Find("ConfirmYesNoPanel") && TextAt("ConfirmYesNoPanel/_header") == "Warning";
        return Robot::CanTap("LoginPanel/_guestButton");
    }));
    EXPECT_FALSE(isWarned);
}
