/*
 * Checks that the credits film starts from the chosen source, stops with its panel and reports
 * when it can't be had. Each test begins with the panel open and no source chosen. The film loads
 * over several frames, so the tests run frames until the player is ready or an error shows.
 */
#include "meta/settings/CreditsPanel.h"
#include "engine/canvas/VideoPlayer.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "tests/content/AdvancedScreenTest.h"
#include "tests/server/TestServer.h"

struct CreditsPanelTest : AdvancedScreenTest {
    // The comma expression keeps the order: the panels are made, the credits opened, and only then
    // can the player be found.
    CreditsPanelTest()
        : Player((Make({"CreditsPanel", "ErrorStingerPanel"}), ServiceLocator::Get<UIManager>()->Open<CreditsPanel>(),
                  &Robot::At<VideoPlayer>("_videoPlayer"))) {
        Content::UseFolder(Content::FolderBesideProgram());
        Robot::Run(0.5f);
    }
    ~CreditsPanelTest() override { Content::Shutdown(); }

    VideoPlayer* Player;
};

TEST_F(CreditsPanelTest, TheFilmPlaysUntilThePanelCloses) {
    ASSERT_TRUE(Gl::Start());
    Robot::Tap("_videoFromAssetBundleButton");
    ASSERT_TRUE(RunFramesUntil([&] { return Player->IsPlaying() && Player->IsPrepared(); }));
    EXPECT_FALSE(Robot::Find("_videoLoadingGroup"));
    EXPECT_GT(Player->Clip()->Length, 30);
    Robot::Tap("_closeButton");
    Robot::Run(0.5f);
    EXPECT_FALSE(Player->IsPlaying() || Player->Clip());

    ServiceLocator::Get<UIManager>()->Open<CreditsPanel>();
    Robot::Run(0.5f);
    EXPECT_TRUE(Robot::Find("_videoLoadingGroup")) << "until a source is chosen again";
    Robot::Tap("_videoFromAssetBundleButton");
    // Closes the panel right after the choice, so that a film which finishes loading later finds
    // it closed and must not start.
    Robot::Tap("_closeButton");
    Robot::Run(1);
    EXPECT_FALSE(Player->IsPlaying() || Player->Clip()) << "it came too late";
}

TEST_F(CreditsPanelTest, SaysWhenTheFilmCantBeShown) {
    Robot::Tap("_videoFromURLButton");  // there is no server
    EXPECT_TRUE(RunFramesUntil([] { return Robot::Find("ErrorStingerPanel"); }));
    EXPECT_TRUE(TookError("credits.webm"));
    // The buttons work again after the failure, so another source can be tried.
    EXPECT_TRUE(Robot::CanTap("_videoFromAssetBundleButton"));
}
