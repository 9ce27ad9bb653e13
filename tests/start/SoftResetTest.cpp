/*
 * Soft-resets the client a hundred times at randomly picked moments of its start and checks that
 * no reset logs an error, leaves old tasks running or lets memory and object counts grow. Moment()
 * reads from the bound services how far the start has come. The main test plays until that name is
 * the wanted one, runs a few frames more, resets, and counts where the reset really fell. A
 * shorter test checks which error reports carry the game state.
 */
#include "account/LoginKeys.h"
#include "assets/AssetManager.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/device/Analytics.h"
#include "engine/device/CrashService.h"
#include "engine/scene/Scene.h"
#include "model/account/UserAccount.h"
#include "services/ClientBootstrap.h"
#include "start/LoginState.h"
#include "tests/start/ClientTest.h"
#include <map>
#include <random>
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
static size_t AllocatedBytes() { return __sanitizer_get_current_allocated_bytes(); }
#else
// Without the sanitizer both readings are 0, so the byte check compares 0 with 500'000 and only
// the object count can fail.
static size_t AllocatedBytes() { return 0; }
#endif

/// A state that joins the start shows up in Moment() by itself, and must then be named here.
static const Texts MOMENTS = {"first scene", "server call",         "download",   "records",
                              "LoginState",  "FirstTimeLoginState", "scene load", "HomeState"};

// The order of the questions matters: no other service is asked for before the state manager is
// bound. InitialLoadingState is split further into download, records and server call, and
// HomeState counts as "scene load" until its scene is found.
static std::string Moment() {
    if (!ServiceLocator::IsBound<GameStateManager>())
        return "first scene";
    std::string state(ServiceLocator::Get<GameStateManager>()->CurrentStateName());
    auto* assets = ServiceLocator::Get<AssetManager>();
    if (state == "HomeState")
        return Scenes::Find("HomeScene") ? state : "scene load";
    if (state != "InitialLoadingState")
        return state;
    if (assets->IsDownloading() && assets->IsBundlePercentValid())
        return "download";
    return ServiceLocator::Get<ClientStaticDataManager>()->GetProgress() > 0 ? "records" : "server call";
}

using SoftResetTest = ClientTest;

TEST_F(SoftResetTest, ErrorReportsTellThePlayerAndTheGameState) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    CrashService::Send({.Error = "crash", .IsCrash = true});
    CrashService::Send({.Error = "error"});
    ASSERT_GE(CrashService::Sent.size(), 2u);
    // Counted from the end, so that reports sent earlier during the start do not matter.
    EXPECT_TRUE(CrashService::Sent.end()[-2].Attachments.empty());
    ASSERT_EQ(CrashService::Sent.back().Attachments.size(), 1u);
    EXPECT_EQ(CrashService::Sent.back().Attachments[0].FileName, "GameState");
    EXPECT_EQ(CrashService::Sent.back().Attachments[0].Text,
              "ID: " + Account().Id + "\nName: Baby's_First_Guild\ngame state: HomeState\nsub state: GuildHall\nlast battle: \n");
}

TEST_F(SoftResetTest, AHundredAtAnyMoment) {
    const uint32_t SEED = 20;
    std::mt19937 random(SEED);
    std::map<std::string, int> hits;
    // Each measurement is taken one frame after a reset from home, so that two of them compare the
    // same point of a start.
    auto resetAndMeasureAtHome = [&] {
        EXPECT_TRUE(PlayUntilHome());
        ClientBootstrap::SoftReset();
        Frame::Run(0.01);
        Analytics::First = Analytics::Second = {};  // the stand-ins keep what they were told
        Servers.TakeCalls();
        return std::pair{double(AllocatedBytes()), Referable::Count()};
    };
    std::pair<double, int> early;
    Launch();
    for (int i = 0; i < 100; i++) {
        const std::string& wanted = MOMENTS[random() % MOMENTS.size()];
        if (wanted == "download")
            Content::Cache().Clear();
        else if (wanted == "FirstTimeLoginState")
            LoginState::FreshInstall();
        // Home ends the wait as well, in case this start never shows the wanted moment.
        ASSERT_TRUE(PlayUntil([&] { return Moment() == wanted || Player::IsAtHome(); })) << wanted << "\n" << Player::Sees();
        // Zero to three frames more may carry the start into the next moment, which is why the hit
        // is counted by a fresh Moment() and not by the wanted name.
        for (uint32_t frames = random() % 4; frames > 0; frames--)
            Frame::Run(0.01);
        hits[Moment()]++;
        SCOPED_TRACE("reset " + std::to_string(i) + " during " + Moment());
        ClientBootstrap::SoftReset();
        Frame::Run(0.01);
        EXPECT_LE(Tasks::Running(), 2) << "the new start alone";
        ASSERT_EQ(LoggedErrors(), Texts{});
        if (i == 50)  // what is made once is there by now
            early = resetAndMeasureAtHome();
    }
    EXPECT_EQ(hits.size(), MOMENTS.size()) << testing::PrintToString(hits);
    for (const std::string& moment : MOMENTS)
        EXPECT_GT(hits[moment], 0) << "no reset fell into: " << moment;
    auto [bytes, objects] = resetAndMeasureAtHome();
    // Between the two measurements lie the resets of i = 51 to 99 and the one in the last
    // measurement, 50 in all. One object left behind by each would give 50 and fail.
    EXPECT_LT(objects - early.second, 49) << "a template may be used late for the first time, but no reset leaves anything";
    EXPECT_LT(bytes - early.first, 500'000) << "fonts keep the words that they have shaped, up to a limit";
}
