#include "engine/canvas/Robot.h"
#include "engine/animation/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/render/World.h"
#include "engine/scene/Scene.h"

namespace Robot {

static const double STEP = 1 / 30.0;

/// Later widgets lie over earlier ones, so the last one counts; the outer one of two with the same name.
static Widget* FindBelow(const Widget& parent, std::string_view place) {
    std::string_view name = place.substr(0, place.find('/')), rest = place.substr(std::min(name.size() + 1, place.size()));
    for (size_t i = parent.Widgets().size(); i-- > 0;) {
        Widget* widget = parent.Widgets()[i];
        bool named = widget->Owner().Name() == name;
        if (named && rest.empty())
            return widget;
        if (Widget* found = FindBelow(*widget, named ? rest : place))
            return found;
    }
    return nullptr;
}

Widget* Find(std::string_view place) {
    Canvas& canvas = Canvas::Screen();
    canvas.LayoutNow();
    return FindBelow(canvas, place);
}

Widget& At(std::string_view place) {
    if (Widget* found = Find(place))
        return *found;
    throw std::runtime_error(std::string(place) + " isn't on the screen:\n" + Tree());
}

static bool HasJustAppeared(const Widget& widget) {
    const Widget* hit = Canvas::Screen().WidgetAt(Canvas::Screen().PixelOf(widget));
    const auto* control = hit ? hit->Owner().GetInParents<Selectable>() : nullptr;
    return control && control->HasJustAppeared();
}

bool CanTap(std::string_view place) {
    Widget* widget = Find(place);
    return widget && Canvas::Screen().CanReach(*widget) && !HasJustAppeared(*widget);
}

void Tap(std::string_view place) {
    const int FINGER = 0;
    while (HasJustAppeared(At(place)))
        Frame::Run(STEP);
    Widget& widget = At(place);
    Vec2 pixel = Canvas::Screen().PixelOf(widget);
    if (Widget* hit = Canvas::Screen().WidgetAt(pixel); !CanTap(place) && !Animator::IsClosing(widget.Owner()))
        throw std::runtime_error(widget.Path() +
                                 " can't be tapped: " + (hit ? hit->Path() + " lies over it" : "it takes no touches"));
    Input::TouchDown(FINGER, pixel);
    Frame::Run(STEP);
    Input::TouchUp(FINGER, pixel);
    Frame::Run(STEP);
}

void Drag(std::string_view place, Vec2 way, float seconds) {
    Canvas& canvas = Canvas::Screen();
    const Vec2 from = canvas.PixelOf(At(place));
    Swipe(from, from + way * canvas.PixelsPerUnit(), seconds);
}

void Swipe(Vec2 from, Vec2 to, float seconds) {
    const int FINGER = 0;
    Input::TouchDown(FINGER, from);
    int steps = std::max(1, ToInt(seconds / STEP));
    for (int i = 1; i <= steps; i++) {
        Frame::Run(STEP);
        Input::TouchMove(FINGER, from + (to - from) * (float(i) / float(steps)));
    }
    Frame::Run(STEP);  // it arrives before it lifts
    Input::TouchUp(FINGER, to);
    Frame::Run(STEP);
}

void Type(std::string_view place, std::string text) {
    Tap(place);
    if (!Input::IsWriting())
        throw std::runtime_error(std::string(place) + " takes no text");
    Input::Write(std::move(text));
    Frame::Run(STEP);
}

void PressKey(Key key) {
    Input::KeyDown(key);
    Frame::Run(STEP);
    Input::KeyUp(key);
    Frame::Run(STEP);
}

bool Settle(float seconds) {
    const int STILL = 3;  // frames: a task may begin the next motion
    int still = 0;
    for (double passed = 0; passed < double(seconds) && still < STILL; passed += STEP) {
        Frame::Run(STEP);
        still = Canvas::Screen().Update() ? 0 : still + 1;
    }
    return still == STILL;
}

void Run(float seconds) {
    for (double passed = 0; passed < double(seconds) - 1e-6; passed += STEP)
        Frame::Run(std::min(STEP, double(seconds) - passed));
}

std::string Tree(std::string_view place) { return (place.empty() ? Canvas::Screen().Owner() : At(place).Owner()).Tree(); }

Picture Look(int width, int height) {
    Gl::Start();
    Canvas& canvas = Canvas::Screen();
    canvas.SetPixels(width, height);
    GlTarget target(width, height, Camera::Live() ? 4 : 1);
    target.Bind();
    if (Camera::Live())
        World::Draw();
    else
        Gl::Clear({0.09f, 0.07f, 0.12f, 1});
    canvas.Draw();
    return target.Read();
}

}  // namespace Robot
