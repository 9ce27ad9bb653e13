/*
 * Plays whole starts of the client, from an empty device to home, and checks what the player is
 * asked, what is fetched and what analytics hear. One suite records the server calls of an
 * undisturbed start and then repeats that start with a fault at each of them in turn. The last
 * test moves between accounts and compares what home shows. Launch() alone keeps what the device
 * has stored, and WipeDevice() before it makes the player new again.
 */
#include "account/LoginKeys.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/canvas/Image.h"
#include "engine/device/Analytics.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "meta/yard/NametagPanel.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "realtime/SessionManager.h"
#include "start/Client.h"
#include "start/LoginState.h"
#include "tests/start/ClientTest.h"
#include "ui/controls/Lockable.h"

using StartTest = ClientTest;

static int NamesInTheYard() { return int(Robot::At<NametagPanel>("NametagPanel").ActiveNameTagCount()); }

TEST_F(StartTest, FromAnEmptyMachineToHomeAndAgain) {
    Launch();
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_EQ(Player.Answered, (Texts{"FirstTimePreChatMessagePanel", "FirstTimeIntroPanel", "StoryDialogWindow",
                                      "NameYourselfPanel", "Terms and Privacy"}));
    EXPECT_EQ(TextAt("HomePanel/_welcomeText"), "Baby's_First_Guild");
    EXPECT_EQ(Account().UnlockedCharacters().size(), 6u);
    // The yard fills only after home is shown, so the names are waited for and not read at once.
    EXPECT_TRUE(WaitUntil([] { return NamesInTheYard() >= 6; })) << NamesInTheYard();
    EXPECT_TRUE(WaitUntil([] { return !ServiceLocator::Get<SessionManager>()->GlobalChatChannelId().empty(); }));
    std::string id = Account().Id;

    Launch();
    // Drops the calls recorded so far, the first start's bundles among them, so that the loop
    // below judges the second start alone.
    Servers.TakeCalls();
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    // The second start finds the account and the answers of the first, so nothing is left to ask.
    EXPECT_EQ(Player.Answered, Texts{});
    EXPECT_EQ(Account().Id, id);
    for (const std::string& call : Servers.TakeCalls())
        EXPECT_FALSE(call.ends_with(".bundle")) << call;
}

TEST_F(StartTest, ANewPlayerIsAskedBeforeAnythingLargeIsDownloaded) {
    Launch();
    // Play stops at the first sight of the intro's button. The calls taken next are therefore
    // those made before the player could agree to go on.
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("FirstTimeIntroPanel/_okButton"); })) << Player::Sees();
    for (const std::string& call : Servers.TakeCalls())
        EXPECT_FALSE(call.ends_with(".bundle")) << call;
}

/// Analytics find out by these where new players are lost. The intro and the percentages go by their own pace.
TEST_F(StartTest, EachStepOfTheFirstStartIsReportedOnceAndInOrder) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    Texts steps;
    // Both spellings of the prefix are cut off, 10 characters for "FirstTime_" and 9 for
    // "FirstTime", so that "FirstTime_X" and "FirstTimeX" both give "X". The whole list is
    // compared afterwards, so a step that is missing, doubled or swapped fails.
    for (const auto& event : Analytics::First.Events)
        if (event.Name.starts_with("FirstTime") && !event.Name.ends_with("Percent") &&
            event.Name.find("Intro") == std::string::npos)
            steps.push_back(event.Name.substr(event.Name.starts_with("FirstTime_") ? 10 : 9));
    EXPECT_EQ(
        steps,
        (Texts{
            "PreChat",          "InitPanels",      "VersionCheckResponse", "MaintenanceModeCheck", "VersionOutOfDateCheck",
            "InitAssets",       "ClearOldData",    "DownloadStart",        "DownloadComplete",     "LoadAssetsFromAddressables",
            "ChangeLoginState", "EnterLoginState", "AuthAndLogin",         "AuthSuccess",          "DeviceSynced",
            "CustomSynced",     "LoginSuccess",    "InitAfterLogin",       "InitChangeUserName",   "CheckTOSEvent",
            "TOSEvent",         "TOSAcceptedEvent"}));
}

/// Each takes its share of the calls.
struct StartMishapTest : StartTest, testing::WithParamInterface<int> {
    static constexpr int SHARES = 8;

    /// The last call's answer may be late.
    void TearDown() override {
        // The client stops first, so that a late answer cannot bring a new complaint after the old
        // ones are forgotten.
        Client::Stop();
        ForgetComplaints();
    }
};
INSTANTIATE_TEST_SUITE_P(Share, StartMishapTest, testing::Range(0, StartMishapTest::SHARES));

/// A box may end the game; then the player starts it again.
TEST_P(StartMishapTest, EachServerCallMayFailOnce) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    const Texts calls = Servers.TakeCalls();
    ASSERT_GT(calls.size(), 10u);
    // Two faults per call give 2 * size cases, and each share takes every eighth. Share 3 takes i
    // = 3, 11 and 19, which are calls 1, 5 and 9, refused. As SHARES is even, an even share only
    // cuts lines and an odd one only refuses. Together the shares meet each call with both faults.
    for (int i = GetParam(); i < 2 * std::ssize(calls); i += SHARES) {
        const int call = i / 2;
        const bool isCut = i % 2 == 0;
        SCOPED_TRACE(calls[size_t(call)] + (isCut ? " is cut" : " is refused"));
        // Each round must begin as a first start, or its calls would not line up with the recorded
        // list by index.
        WipeDevice();
        Servers.Set({.What = isCut ? Fault::CutLine : Fault::Refused, .Times = 1, .After = call});
        Launch();
        // Not reaching home is accepted only if the game is quitting. The single fault is spent by
        // then, so the second launch has to arrive.
        if (!PlayUntilHome()) {
            ASSERT_TRUE(Device::IsQuitting()) << "it hangs; " << Player::Sees();
            Launch();
            ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        }
        EXPECT_EQ(Account().UnlockedCharacters().size(), 6u);
        ForgetComplaints();
    }
}

TEST_F(StartTest, HomeFollowsASecondAccount) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    // The energy stands last because the comparison with fixed texts further down leaves out the
    // last entry. Two seconds are run first, so that the screen can catch up with the account.
    auto shown = [] {
        Robot::Run(2);
        return Texts{TextAt("_welcomeText"),
                     TextAt("_levelText"),
                     TextAt("_softCurrencyText"),
                     Robot::At<Image>("_portraitImage").PicturePath(),
                     Robot::At("HomePanel/_pvpArena").Owner().Get<Lockable>()->IsLocked() ? "arena locked" : "arena earned",
                     Format("{0} in the yard", NamesInTheYard()),
                     TextAt("_campaignEnergyText")};
    };
    Texts first = shown();
    std::string firstId = Account().Id;
    // Touches what shown() reads, so that a value left over from another account would be noticed.
    // Cutting the characters to two is what later gives "2 in the yard".
    ChangeOnServer(firstId, [](UserAccount& account) {
        auto* records = ServiceLocator::Get<ClientStaticDataManager>();
        account.UserInfo.Edit().GuildName = "Night Owls";
        account.UserInfo.Edit().UserIcon = "portrait-owl";
        account.FeatureUnlocks.Edit()[records->Get<FeatureUnlockGlobalsData>()->_pvpArena->_guid] = true;
        account.AccountProgress.Edit().AccountLevel = 17;
        account.Currencies.Edit().Items[records->Globals()->_softCurrency->_guid] = 4321;
        account.Characters.Edit().resize(2);
    });

    LoginState::ClearAccountData();
    ASSERT_TRUE(WaitFor("LoginPanel/_guestButton"));
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_NE(Account().Id, firstId);
    // A new guest must look just as the first one did before the changes on the server, though the
    // id differs.
    EXPECT_EQ(shown(), first);

    LoginState::ClearAccountData();
    ASSERT_TRUE(WaitFor("LoginPanel/_existingAccountInput"));
    Robot::Type("LoginPanel/_existingAccountInput", firstId);
    Robot::Tap("LoginPanel/_existingButton");
    ASSERT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();
    EXPECT_EQ(Account().Id, firstId);
    Texts second = shown();
    EXPECT_EQ(Texts(second.begin(), second.end() - 1),
              (Texts{"Night Owls", "17", "4,321", "pictures/profile/Owl", "arena earned", "2 in the yard"}));
    // This loop includes the energy, of which only the difference from the first account is
    // checked.
    for (size_t i = 0; i < first.size(); i++)
        EXPECT_NE(second[i], first[i]);
    EXPECT_FALSE(Preferences::Has(LoginKeys::LAST_LOGIN_ID));
}
