#include "battle_hud/speech/NarrativeBoxOverlayPanel.h"
#include "engine/canvas/Canvas.h"
#include "model/story/StoryDialogChatData.h"
#include "tests/ui/ScreenTest.h"

using NarrativeBoxOverlayPanelTest = ScreenTest;

TEST_F(NarrativeBoxOverlayPanelTest, EachLineTakesThePlaceOfTheLastAndTheSceneStaysInReach) {
    auto* box = Make({"NarrativeBoxOverlayPanel"})->Open<NarrativeBoxOverlayPanel>();
    StoryDialogChatData line;
    for (auto [message, portrait, icon] :
         {std::tuple("Stay close.", "pictures/portraits/Odo", "pictures/portraits/Odo"), {"Who said that?", "", ""}}) {
        line._message = message;
        line._portraitId = {portrait};
        box->ShowBubble(line);
        Robot::Settle();
        EXPECT_EQ(Robot::At<Text>("_text").Value(), message);
        EXPECT_EQ(Robot::At<Image>("_icon").PicturePath(), icon);
    }
    EXPECT_FALSE(Canvas::Screen().WidgetAt(Canvas::Screen().PixelOf(Robot::At("NarrativeBoxOverlayPanel"))));
}
