/*
 * Puts widgets from small inline templates on the screen canvas, lets the layout settle, and
 * checks the sizes and offsets that the utility works out for them.
 */
#include "assets/CanvasUtility.h"
#include "engine/canvas/Image.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"

struct CanvasUtilityTest : ScreenTest {
    static void Show(const std::string& text) {
        Templates::Add("Specimen.xml", text);
        Templates::SetPreview(true);  // its ids fill no class
        Templates::Instantiate("Specimen", &Canvas::Screen().Owner());
        Templates::SetPreview(false);
        Robot::Settle();
    }
};

TEST_F(CanvasUtilityTest, AnImageTakesTheShapeOfItsTexture) {
    ASSERT_TRUE(Gl::Start());
    Show(R"(<Box size="fill fill"><Icon id="news" size="400 100"/></Box>)");
    Image& image = Robot::At<Image>("news");
    EXPECT_EQ(CanvasUtility::SizeToParent(image, 0), Vec2(400, 100)) << "it has none yet";
    image.SetTexture(std::make_shared<GlTexture>(8, 4, GlTexture::Format::Color));
    // A quarter off the width of 400 leaves 300, and the 8 by 4 texture makes the height half of
    // that. The quarter turn below then swaps 300 by 150, so the width is 150 and the height 75.
    EXPECT_EQ(CanvasUtility::SizeToParent(image, 0.25f), Vec2(300, 150));
    image.SetTurn(-90);
    EXPECT_EQ(CanvasUtility::SizeToParent(image, 0), Vec2(150, 75));
}

TEST_F(CanvasUtilityTest, AWidgetComesToLieOverAnother) {
    Show(R"(<Box size="fill fill"><Box id="goal" at="left" offset="70 0" size="50 20"/>
              <Box id="first" at="top left" offset="5 9" size="10"/>
              <Box id="second" at="bottom right" offset="5 9" size="10"/></Box>)");
    for (const char* name : {"first", "second"}) {
        // The three boxes hang on different edges, so an offset copied from the goal would land
        // elsewhere.
        Widget &goal = Robot::At("goal"), &moved = Robot::At(name);
        moved.SetOffset(CanvasUtility::SwitchToRectTransform(goal, moved));
        Robot::Settle();
        EXPECT_LT(glm::distance(moved.Place().Center(), goal.Place().Center()), 1) << name;
    }
}
