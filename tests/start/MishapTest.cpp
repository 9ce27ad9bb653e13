#include "account/AccountManager.h"
#include "account/LoginKeys.h"
#include "engine/base/Files.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "realtime/SessionManager.h"
#include "start/Client.h"
#include "start/first_time/FirstTimeIntroPanel.h"
#include "tests/engine/device/BadDisk.h"
#include "tests/start/ClientTest.h"
#include "ui/UIManager.h"

/// The whole client in an unkind world. It complains in the log as it likes, but nothing may be left to nobody to catch.
struct MishapTest : ClientTest {
    void TearDown() override {
        Client::Stop();
        ForgetComplaints();
    }

    /// Answers the new player's id.
    std::string FirstStart() {
        Launch();
        EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
        return Account().Id;
    }
    static bool Chats() { return ServiceLocator::Get<SessionManager>()->IsConnected(); }
    static bool ShowsBox(const std::string& header) {
        return Robot::CanTap("MessageBoxPanel/_okButton") && TextAt("MessageBoxPanel/_header") == header;
    }
};

TEST_F(MishapTest, AGuestOutlivesHisTokenAndTheServers) {
    std::string id = FirstStart(), token = Preferences::GetString(LoginKeys::SessionTokenKey);
    ASSERT_TRUE(WaitUntil(Chats));
    Servers.Stop();
    Clock::Set(Clock::Now() + 3601);
    ASSERT_TRUE(WaitUntil([] { return !Chats(); }));
    auto rename = ServiceLocator::Get<AccountManager>()->ChangeUserName("Owls");
    // The chat, which tries to sign in again meanwhile, may put its box over the question.
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("NetworkRetryPanel/_okButton"); })) << Player::Sees();
    Servers.Start();
    ASSERT_TRUE(PlayUntil([&] { return rename.IsDone() && Chats() && Player::IsAtHome(); })) << Player::Sees();
    EXPECT_EQ(Account().UserInfo->GuildName, "Owls");
    EXPECT_NE(Preferences::GetString(LoginKeys::SessionTokenKey), token);

    Client::Stop();
    Clock::Set(Clock::Now() + 3601);
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Player.Answered, Texts{});
    EXPECT_EQ(Account().Id + Account().UserInfo->GuildName, id + "Owls");
}

TEST_F(MishapTest, TheFirstDownloadGoesWrongAndIsAskedForAgain) {
    const Fault::Kind GONE = Fault::None;
    for (Fault::Kind kind : {Fault::CutLine, Fault::WrongSize, Fault::WrongBytes, GONE}) {
        SCOPED_TRACE(kind);
        WipeDevice();
        Launch();
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("FirstTimeIntroPanel/_okButton"); }));
        if (kind == GONE)
            Servers.Stop();
        else
            Servers.Set({.What = kind, .Path = "/content/Production/records", .Times = 1});
        ASSERT_TRUE(PlayUntil([] { return ShowsBox("Error"); })) << Player::Sees();
        EXPECT_EQ(WaitForBox(), "Error | Something went wrong downloading assets. Press OK to try again.");
        if (kind == GONE)
            Servers.Start();
        // The intro, which asked the first time, is over before the second question comes.
        ServiceLocator::Get<UIManager>()->Close<FirstTimeIntroPanel>(false);
        Player = {};
        Servers.Set(
            {.What = Fault::Slow, .Path = "/content/Production/figures", .Seconds = 0.2, .Times = 1});  // that is no failure
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        EXPECT_EQ(Player.Answered,
                  (Texts{"Error", "DownloadRequiredPanel", "StoryDialogWindow", "NameYourselfPanel", "Terms and Privacy"}));
    }
}

TEST_F(MishapTest, AFolderThatCantBeWrittenLeavesTheRetryBoxWorking) {
    std::string id = FirstStart();
    Content::Cache().RemoveAllVersions("home");
    Launch();
    {
        ReadOnlyFolder locked(Device::DataFolder());
        for (int round = 0; round < 2; round++) {
            ASSERT_TRUE(PlayUntil([] { return ShowsBox("Error"); })) << Player::Sees();
            ASSERT_TRUE(PlayUntil([] { return !ShowsBox("Error"); }));
        }
    }
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_EQ(Account().Id, id);
}

TEST_F(MishapTest, WhoHasHisContentPlaysOnAFullDisk) {
    Servers.Stop();
    LocalBackend inMemory({Content::FolderBesideProgram(""), ":memory:", TEST_REALTIME_KEY, Servers.Port()});
    inMemory.Start();
    std::string id = FirstStart();
    for (bool fillsUpLater : {false, true}) {
        SCOPED_TRACE(fillsUpLater);
        Client::Stop();
        Clock::Set(Clock::Now() + 3601);
        Launch();
        inMemory.TakeCalls();
        if (fillsUpLater)
            ASSERT_TRUE(Preferences::Has(LoginKeys::DEVICE_ID));
        FullDisk full;
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        EXPECT_EQ(Player.Answered, Texts{});
        EXPECT_EQ(Account().Id, id);
        EXPECT_TRUE(WaitUntil(Chats));
        EXPECT_EQ(std::ranges::count(inMemory.TakeCalls(), "POST /v2/account/authenticate/device"), 1)
            << "the new token is remembered";
    }
    Client::Stop();
}

TEST_F(MishapTest, NoDamagedFileKeepsThePlayerOut) {
    std::string id = FirstStart();
    BundleCache cache = Content::Cache();
    for (const std::string& bundle : cache.BundleNames()) {
        SCOPED_TRACE(bundle);
        Client::Stop();
        std::filesystem::path file = cache.FileOf({.BundleName = bundle, .Hash = cache.CachedVersions(bundle).at(0)});
        WriteFile(file, std::string(std::filesystem::file_size(file), 'x'));
        Launch();
        if (!PlayUntilHome()) {
            EXPECT_EQ(Player.Answered.back(), "Assets Failed to Update");
            Launch();
            ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        }
    }
    Preferences::SetString(LoginKeys::DEVICE_ID, "");
    Launch();
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_EQ(Account().Id, id);
}
