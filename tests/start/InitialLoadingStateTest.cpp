#include "start/InitialLoadingState.h"
#include "account/LoginKeys.h"
#include "engine/base/Files.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "net/NetworkSettings.h"
#include "tests/start/ClientTest.h"

TEST(InitialLoadingState, ComparesThreeNumbersOfAVersion) {
    const struct {
        const char *Current, *Latest;
        int Age;
    } CASES[] = {
        {"1.4", "1.3.0", -1}, {"1.10.0", "1.9.9", 1}, {"2.0.0", "2.0.0.5", 0}, {"1.2.3", "1.2.4", -1}, {"2.0.0", "1", 1}};
    for (auto& [current, latest, age] : CASES)
        EXPECT_EQ(InitialLoadingState::IsVersionOutOfDate(current, latest), age) << current << " " << latest;
    for (const char* latest : {"", "1.0", "1.0.x", "1..0", "1.0.99999999999"})
        EXPECT_THROW(InitialLoadingState::IsVersionOutOfDate("1.0.0", latest), std::invalid_argument) << latest;
}

struct InitialLoadingTest : ClientTest {
    /// Of somebody who has seen the intro.
    void Launch() {
        Preferences::SetInt(LoginKeys::SocialPlatformKey, 0);
        ClientTest::Launch();
    }
    void AnswerVersion(const std::string& latest, bool maintenance = false) {
        Answer("/api/auth/gameversion", {200, "{" +
                                                  Format(R"("LatestClientVersion": "{0}", "MaintenanceModeEnabled": {1})", latest,
                                                         maintenance ? "true" : "false") +
                                                  "}"});
    }
};

TEST_F(InitialLoadingTest, WhatStopsTheStartSaysSoAndQuits) {
    const std::pair<Action, const char*> CASES[] = {
        {[&] { Answer("/content/Production/catalogue", {200, "<broken"}); }, "Initialization Failed"},
        {[&] { AnswerVersion("1.0.1"); }, "App Update Required"},
        {[&] { AnswerVersion("soon"); }, "Version Check Failed"},
        {[&] { AnswerVersion("1.0.0", true); }, "Maintenance"},
    };
    for (auto& [spoil, header] : CASES) {
        spoil();
        Launch();
        EXPECT_FALSE(PlayUntilHome());
        EXPECT_TRUE(Device::IsQuitting());
        EXPECT_EQ(Player.Answered, Texts{header});
        ForgetComplaints();
    }
}

TEST_F(InitialLoadingTest, AClientAheadOfTheServerGoesToStaging) {
    AnswerVersion("0.9.0");
    Launch();
    EXPECT_EQ(WaitForBox(), "Staging Detected | CLIENT 1.0.0 is ahead of SERVER 0.9.0, connecting to STAGING");
    EXPECT_TRUE(PlayUntil([] { return Robot::Find("DownloadRequiredPanel"); }));
    EXPECT_TRUE(Servers.TakeCalls().back().starts_with("GET /content/Staging/"));
}

TEST_F(InitialLoadingTest, AnAdminPlaysDuringMaintenanceAndIsOfferedStaging) {
    AnswerVersion("1.0.0", true);
    Answer("/api/auth/isadmin/", {200, "true"});
    Launch();
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("ConfirmYesNoPanel/_noButton"); }));
    EXPECT_EQ(Player.Answered, Texts{"Maintenance - Admin"});
    Robot::Tap("ConfirmYesNoPanel/_noButton");
    Robot::Run(1);
    EXPECT_EQ(TextAt("ConfirmYesNoPanel/_message"), "Do you want to download STAGING BUNDLES?");
    Robot::Tap("ConfirmYesNoPanel/_yesButton");
    EXPECT_TRUE(PlayUntilHome());
    EXPECT_TRUE(NetworkSettings::ContentUrl().ends_with("Staging"));
    EXPECT_EQ(NetworkSettings::Environment(), URLEnvironment::Production);
}

TEST_F(InitialLoadingTest, OldBundlesGoAndLiveOnesStay) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    BundleCache cache = Content::Cache();
    Texts live = cache.BundleNames();
    BundleOptions outdated{.BundleName = live[0], .Hash = Hash128::Of("old")},
        retired{.BundleName = "retired", .Hash = Hash128::Of("x")};
    WriteFile(cache.FileOf(outdated), "old");
    WriteFile(cache.FileOf(retired), "x");

    Tasks::CancelAll();
    Content::Shutdown();
    Content::UseServer({"", Device::DataFolder() + "/content", Http::Send});
    InitialLoadingState::ClearOldData();
    EXPECT_EQ(cache.CachedVersions(live[0]).size(), 2u) << "without a catalogue nothing tells the old from the new";

    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Player.Answered, Texts{}) << "nothing is downloaded again";
    EXPECT_TRUE(cache.CachedVersions("retired").empty());
    for (const std::string& bundle : live)
        EXPECT_EQ(cache.CachedVersions(bundle).size(), 1u) << bundle;
}

TEST_F(InitialLoadingTest, DamagedRecordsEndInABoxAndAreFetchedAnew) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    std::filesystem::path records = Content::Cache().FileOf(*Content::Locate("records/globals.json")[0]->Dependencies[0]->Data);
    WriteFile(records, std::string(std::filesystem::file_size(records), 'x'));

    Launch();
    EXPECT_FALSE(PlayUntilHome());
    EXPECT_EQ(Player.Answered, Texts{"Assets Failed to Update"});
    EXPECT_TRUE(TookError("Failed to load StaticData"));
    ForgetComplaints();
    Launch();
    EXPECT_TRUE(PlayUntilHome());
    EXPECT_EQ(Player.Answered, Texts{"DownloadRequiredPanel"});
}
