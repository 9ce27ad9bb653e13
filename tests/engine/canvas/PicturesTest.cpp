/*
 * Tests how pictures packed in a sheet are drawn, requested, loaded and dropped from memory. The
 * fixture writes a sheet with a blue and a red-striped picture to a temporary folder, points
 * Content at it and shows both side by side. The tests draw a small screen with Robot::Look and
 * read single pixels, while Frame::Run moves time on. The last test gives broken text to
 * PictureSheet itself.
 */
#include "engine/canvas/Pictures.h"
#include "engine/base/Files.h"
#include "engine/base/PictureEntry.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Robot.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "tests/server/TestServer.h"

/// Every `period`th column has that colour, the others are black.
static std::string Stripes(const std::string& name, int channel, size_t period) {
    Picture picture{64, 64, std::vector<uint8_t>(64 * 64 * 4)};
    for (size_t i = 0; i < 64 * 64; i++) {
        // The index runs through all pixels, so the stripes stand upright only if period divides
        // 64, as 1 and 8 do. A period of 1 fills the whole picture.
        picture.Pixels[i * 4 + size_t(channel)] = i % period == 0 ? 255 : 0;
        picture.Pixels[i * 4 + 3] = 255;
    }
    return PictureEntry{name, {64, 64}, picture.ToPng()}.ToText();
}

struct PicturesTest : testing::Test {
    PicturesTest() {
        LoadLookFiles(Content::FolderBesideProgram());
        WriteFile(Folder / "pictures/test.sheet", Stripes("blue", 2, 1) + Stripes("lines", 0, 8));
        Content::UseFolder(Folder);
        Templates::Add("TwoPictures.xml", R"(<Row gap="0"><Image image="pictures/test/blue" size="80"/>
                                             <Image image="pictures/test/lines" size="80"/></Row>)");
        Templates::Instantiate("TwoPictures", &Canvas::Screen().Owner());
    }
    ~PicturesTest() override {
        // The reset is only requested here, so a frame is run before Content shuts down.
        Frame::RequestReset({});
        Frame::Run(0.01);
        Content::Shutdown();
        LoadLookFiles(Content::FolderBesideProgram());
    }
    // Appends, so that a second request would show as the name standing there twice.
    void OnRequested(std::string sheet) { Requested += sheet; }

    const std::filesystem::path Folder = TemporaryFolder();
    std::string Requested;
};

TEST_F(PicturesTest, ShareOneCallAndShrinkEvenlyWithoutTheirNeighbours) {
    const Picture screen = Robot::Look(192, 108);
    EXPECT_EQ(Canvas::Screen().DrawCalls(), 1);
    // Each of these pixels takes in eight columns, one of them red: 255 / 8 is about 32. Blue must
    // be 0, or the neighbour that ends at 95 has bled in.
    for (int x = 96; x < 103; x++) {
        EXPECT_NEAR(screen.At(x, 54)[0], 32, 12) << x;
        EXPECT_EQ(screen.At(x, 54)[2], 0) << x;
    }
    EXPECT_EQ(screen.At(95, 54)[2], 255);
}

TEST_F(PicturesTest, ASheetThatIsMissingIsAskedForAndShownWhenItComesAndOnlyOnceInMemory) {
    Pictures::SetSource({});
    Content::SheetRequested().AddListener(this, &PicturesTest::OnRequested);
    EXPECT_LT(Robot::Look(192, 108).At(92, 54)[2], 100);
    Frame::Run(0.01);
    Content::SheetRequested().RemoveListener(this, &PicturesTest::OnRequested);
    EXPECT_EQ(Requested, "pictures/test");

    PictureSheet* first = nullptr;
    for (int round = 0; round < 2; round++) {
        const Operation load = Content::Load(AssetReference{"pictures/test/blue"});
        ASSERT_TRUE(RunFramesUntil([&] { return load.IsDone(); }));
        const int onArrival = Robot::Look(192, 108).At(92, 54)[2];
        // In the first round the picture must still be fading in; in the second it must be full at
        // once.
        EXPECT_EQ(onArrival < 255, !first) << "a late one fades in";
        Frame::Run(0.3);
        EXPECT_EQ(Robot::Look(192, 108).At(92, 54)[2], 255);
        PictureSheet* sheet = Pictures::Find({"pictures/test/blue"}).Sheet.get();
        // The first round compares the sheet with itself; the second must find the same object,
        // though the load was released in between.
        EXPECT_EQ(sheet, first ? first : sheet);
        first = sheet;
        load.Release();
    }
}

TEST_F(PicturesTest, WhatWasNotDrawnLatelyMakesRoomAndComesBack) {
    for (int frame = 0; frame < 100; frame++) {  // on a still screen nothing is drawn anew, but it is seen
        Robot::Look(192, 108);
        Frame::Run(0.01);
    }
    const int64_t shown = GlTexture::InUse().Bytes;
    Pictures::MakeRoom(0);
    EXPECT_EQ(GlTexture::InUse().Bytes, shown) << "it is on the screen, though drawn long ago";
    // Time passes without a Look, so the pictures are no longer seen and MakeRoom may drop them.
    for (int frame = 0; frame < 100; frame++)
        Frame::Run(0.01);
    Pictures::MakeRoom(0);
    EXPECT_LT(GlTexture::InUse().Bytes, shown);
    EXPECT_EQ(Robot::Look(192, 108).At(92, 54)[2], 255);
    EXPECT_EQ(GlTexture::InUse().Bytes, shown);
}

TEST(PictureSheetTest, RefusesWhatIsNone) {
    // In turn: fewer bytes than announced, a negative length, a side of 0, a side of 5000, no line
    // break, and no heading at all.
    for (const char* file : {"a 4 4 9\nshort", "a 4 4 -1\n", "a 0 4 0\n", "a 5000 4 0\n", "a 4 4 0", "\x89PNG\r\n"})
        EXPECT_THROW(PictureSheet{file}, std::runtime_error) << file;
}
