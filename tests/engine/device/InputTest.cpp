/*
 * Feeds fingers, keys, text and the wheel into Input and checks what a frame makes of them. Calls
 * between two frames are gathered, and Frame::Run hands them out, so the number of frames run is
 * part of each check. The last two tests follow the way further, to a widget on the canvas and
 * from SDL's events through the window.
 */
#include "engine/device/Input.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pointer.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/render/Gl.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"
#include <SDL.h>

/// What the next frame says of the fingers, like "0 Began 5,5; 1 Moved 7,2; ".
static std::string NextTouches() {
    Frame::Run(0.02);
    std::string text;
    for (const Touch& touch : Input::Touches())
        text += Format("{0} {1} {2},{3}; ", touch.FingerId, *NamesOf(touch.Phase).NameOf(int(touch.Phase)), touch.Position.x,
                       touch.Position.y);
    return text;
}

TEST(Input, TellsEachStepOfAFingerInAFrameOfItsOwn) {
    Input::TouchDown(0, {5, 5});  // two quick taps and a second finger, all between two frames
    Input::TouchMove(0, {6, 5});
    Input::TouchMove(0, {9, 5});
    Input::TouchUp(0, {9, 6});
    Input::TouchDown(1, {1, 1});
    Input::TouchDown(0, {2, 2});
    // A finger takes one step a frame, however fast it was. Finger 0 begins, then ends at 9,6 with
    // its moves folded in, and only in the third frame begins again, now listed behind finger 1.
    EXPECT_EQ(NextTouches(), "0 Began 5,5; 1 Began 1,1; ");
    EXPECT_EQ(NextTouches(), "0 Ended 9,6; 1 Stationary 1,1; ");
    EXPECT_EQ(NextTouches(), "1 Stationary 1,1; 0 Began 2,2; ");
    Input::TouchMove(1, {3, 1});
    // Cancels the fingers that are down where they were last seen, so the move to 3,1 still
    // counts.
    Input::LetGo();
    Input::TouchMove(1, {4, 1});  // nobody knows it any more
    EXPECT_EQ(NextTouches(), "1 Canceled 3,1; 0 Canceled 2,2; ");
    EXPECT_EQ(NextTouches(), "");
}

TEST(Input, KeysAreHeldAndPressed) {
    Input::KeyDown(Key::LeftControl);
    Frame::Run(0.02);
    Input::KeyDown(Key::W);
    Input::KeyUp(Key::W);  // quicker than a frame
    Frame::Run(0.02);
    // Pressed holds for the first frame only, and Control went down a frame earlier. W was let go
    // before any frame ran, yet must show as held and pressed for one, or a quick tap would be
    // lost.
    EXPECT_TRUE(Input::IsKeyHeld(Key::LeftControl) && !Input::IsKeyPressed(Key::LeftControl));
    EXPECT_TRUE(Input::IsKeyHeld(Key::W) && Input::IsKeyPressed(Key::W));
    Frame::Run(0.02);
    EXPECT_TRUE(!Input::IsKeyHeld(Key::W) && !Input::IsKeyPressed(Key::W));
    Input::LetGo();
    Frame::Run(0.02);
    EXPECT_FALSE(Input::IsKeyHeld(Key::LeftControl));
}

TEST(Input, WritingKeepsItsOrder) {
    Input::StartText({10, 10}, {1, 20});
    Input::Compose("ni");
    Frame::Run(0.02);
    EXPECT_EQ(Input::Composition(), "ni");
    Input::Write("你");
    Input::KeyDown(Key::LeftShift);
    Input::KeyDown(Key::LeftArrow);
    Input::KeyDown(Key::LeftArrow, true);
    Input::Write("a");
    Frame::Run(0.02);
    // Text and keys share one queue in the order they came: 你, Shift, the arrow, its repeat and
    // "a". The repeat at 3 still knows that Shift is down.
    ASSERT_EQ(Input::Strokes().size(), 5u);
    EXPECT_EQ(Input::Strokes()[0].Text, "你");
    EXPECT_TRUE(Input::Strokes()[3].Code == Key::LeftArrow && Input::Strokes()[3].Shift);
    EXPECT_EQ(Input::Strokes()[4].Text, "a");
    // Written text ends the composition it came from.
    EXPECT_EQ(Input::Composition(), "");
    Frame::Run(0.02);
    EXPECT_TRUE(Input::Strokes().empty());
}

// Counts the clicks and wheel steps that reach it through the canvas.
class ClickCounter : public Widget, public PointerTarget {
    OBJECT(ClickCounter, Widget)
public:
    void OnPointerClick(const PointerEvent&) override { Clicks++; }
    bool OnWheel(float steps) override { return Wheel += steps, true; }
    bool TakesDrags() const override { return true; }
    bool Draws() const override { return true; }
    int Clicks = 0;
    float Wheel = 0;
};
FIELDS(ClickCounter)

TEST(Input, ReachesTheCanvas) {
    Canvas::Screen().SetPixels(1920, 1080);
    // Widgets left by other tests could lie above the counter and take its click.
    Canvas::Screen().Owner().DestroyChildren();
    auto* counter = Object::Create("counter", &Canvas::Screen().Owner())->Add<ClickCounter>();
    counter->SetSize(1920, 1080);
    Frame::Run(0.02);
    Input::TouchDown(0, {900, 500});
    Input::TouchUp(0, {900, 500});
    Input::MovePointer({900, 500});
    Input::TurnWheel({0, 1});
    // Down and up of one finger come in frames of their own, so the click needs two.
    Frame::Run(0.02);
    Frame::Run(0.02);
    EXPECT_EQ(counter->Clicks, 1);
    EXPECT_EQ(counter->Wheel, 1);
    counter->Owner().Destroy();
    Frame::Run(0.02);
}

TEST(Window, FeedsTheMouseInAsAFinger) {
    // Another test may have started Gl in this process; closing the window must leave it as it was
    // found.
    const bool drewBefore = Gl::IsStarted();
    ASSERT_TRUE(Window::Open(800, 450));
    EXPECT_TRUE(Gl::IsStarted());
    EXPECT_EQ(Device::Screen().Width, 800);
    // Puts an event into SDL's own queue, where TakeEvents finds it as if the mouse had moved. The
    // type decides which member of the union is filled.
    auto mouse = [](uint32_t type, int x, int y) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_MOUSEMOTION) {
            event.motion.x = x;
            event.motion.y = y;
        } else {
            event.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = x, .y = y};
        }
        SDL_PushEvent(&event);
    };
    // Moving without a button makes no touch: the finger begins only where the button goes down.
    mouse(SDL_MOUSEMOTION, 10, 10);
    mouse(SDL_MOUSEBUTTONDOWN, 100, 50);
    Window::TakeEvents();
    EXPECT_EQ(NextTouches(), "0 Began 100,50; ");
    mouse(SDL_MOUSEMOTION, 110, 50);
    Window::TakeEvents();
    EXPECT_EQ(NextTouches(), "0 Moved 110,50; ");
    // The window's rows end at 449, so the button is let go just outside. The finger must still
    // end, or it would stay down for good.
    mouse(SDL_MOUSEBUTTONUP, 110, 450);
    Window::TakeEvents();
    EXPECT_EQ(NextTouches(), "0 Ended 110,450; ");
    SDL_Event quit{.type = SDL_QUIT};
    SDL_PushEvent(&quit);
    Window::TakeEvents();
    EXPECT_TRUE(Device::IsQuitting());
    Window::Close();
    EXPECT_EQ(Gl::IsStarted(), drewBefore);
}
