/*
 * Checks that a loading panel which has already been closed stays on the screen while a picture is
 * still missing, and goes once it has come.
 */
#include "ui/boxes/GameStateLoadingPanel.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/content/Content.h"
#include "engine/device/Window.h"
#include "engine/scene/Pattern.h"
#include "tests/server/TestServer.h"
#include "tests/ui/ScreenTest.h"

TEST_F(ScreenTest, TheLoadingScreenStaysUntilWhatItHidesHasItsPictures) {
    ASSERT_TRUE(Window::Open(800, 450));
    Content::UseFolder(Content::FolderBesideProgram());
    UIManager* screens = Make({"GameStateLoadingPanel"});
    Templates::Add("Feast.xml", R"(<Image image="pictures/events/housewarming" size="800"/>)");
    Image& feast = *Templates::Instantiate("Feast", &Canvas::Screen().Owner())->Get<Image>();
    auto* loading = screens->Open<GameStateLoadingPanel>();
    screens->Close<GameStateLoadingPanel>(false);
    loading->StayUntilPicturesCome();
    // The picture isn't ready at first, so the panel must still be found although Close came
    // before. Frames then run until it is gone, and by then the picture must be ready.
    EXPECT_FALSE(feast.Prepare());
    EXPECT_TRUE(Robot::Find("GameStateLoadingPanel"));
    EXPECT_TRUE(RunFramesUntil([] { return !Robot::Find("GameStateLoadingPanel"); }, 0.001));
    EXPECT_TRUE(feast.Prepare());
    Window::Close();
}
