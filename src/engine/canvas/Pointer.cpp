#include "engine/canvas/Pointer.h"
#include "engine/animation/Animator.h"
#include "engine/base/Time.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/device/Input.h"
#include "engine/scene/Scene.h"
#include <map>

namespace Pointers {

struct Finger {
    PointerEvent event;
    Ref<Component> pressed, dragged, under;
    Ref<Component> underDraggable;  // which may be the target of another's drag, or hold a control
    bool overCanvas = false, dragging = false;
};
static std::map<int, Finger> Fingers;
static std::vector<int> LiftedFromCanvas;  // in this frame
static Finger Mouse;
static float Reach = 18;

float TapReach() { return Reach; }
void SetTapReach(float pixels) { Reach = pixels; }

static PointerTarget* TargetOf(const Ref<Component>& component) {
    return component ? dynamic_cast<PointerTarget*>(component.Get()) : nullptr;
}

/// What is closing keeps a finger from what lies under it, and answers to none itself.
static Ref<Component> Find(Widget* hit, bool drags) {
    if (hit && Animator::IsClosing(hit->Owner()))
        return {};
    for (Object* at = hit ? &hit->Owner() : nullptr; at; at = at->Parent())
        for (Component* component : at->Components())
            if (component->ActiveAndEnabled())
                if (auto* target = dynamic_cast<PointerTarget*>(component); target && (!drags || target->TakesDrags()))
                    return component;
    return {};
}

template <class Call> static void Tell(const Ref<Component>& component, Call call) {
    if (PointerTarget* target = TargetOf(component))
        Frame::Guarded(*component, [&] { call(*target); });
}

static void Tell(const Ref<Component>& component, void (PointerTarget::*what)(const PointerEvent&), PointerEvent event) {
    Tell(component, [&](PointerTarget& target) { (target.*what)(event); });
}

static void Pass(Ref<Component>& from, const Ref<Component>& to, const PointerEvent& event) {
    if (to == from)
        return;
    Tell(std::exchange(from, to), &PointerTarget::OnPointerExit, event);
    Tell(to, &PointerTarget::OnPointerEnter, event);
}

static void ComeOver(Finger& finger, Widget* hit) {
    const Ref<Component> nearest = Find(hit, false), draggable = Find(hit, true);
    Pass(finger.under, finger.dragging || nearest == draggable ? Ref<Component>() : nearest, finger.event);
    Pass(finger.underDraggable, draggable, finger.event);
}

void Hover(Vec2 pixel) {
    Mouse.event.Pixel = pixel;
    ComeOver(Mouse, Canvas::Screen().WidgetAt(pixel));
}

/// When each of the last frames began: the one that builds a screen may itself take longer than the eye needs.
static std::array<double, 64> Beginnings;

bool IsSettling(int changedIn) {
    const int passed = Time::Frame() - changedIn;
    return SettlingTime > 0 && passed < int(Beginnings.size()) &&
           (passed <= 0 || Time::Unscaled() < Beginnings[size_t(changedIn + 1) % Beginnings.size()] + double(SettlingTime));
}

static const Selectable* ControlOf(const Ref<Component>& target) {
    return dynamic_cast<Selectable*>(target ? target.Get() : nullptr);
}

static struct {
    Ref<Component> Control;
    Vec2 Pixel{0, 0};
    int InFrame = 0;
} LastTap;

/// The second half of a double tap meant the control that has closed since. What is deleted, such as a row whose place the next
/// one takes, leaves no echo.
static bool IsEcho(Vec2 pixel) {
    return LastTap.Control && !LastTap.Control->Owner().ActiveInHierarchy() && IsSettling(LastTap.InFrame) &&
           glm::distance(pixel, LastTap.Pixel) <= Canvas::LEAST_TOUCH / 2 * Canvas::Screen().PixelsPerUnit();
}

void Press(int finger, Vec2 pixel) {
    ComeOver(Mouse, nullptr);
    Widget* hit = Canvas::Screen().WidgetAt(pixel);
    const Ref<Component> target = Find(hit, false);
    const Selectable* control = ControlOf(target);
    // What is no control, such as a squad's marker in a fight, hears every finger.
    const bool isEcho = (control || !target) && IsEcho(pixel), isTooEarly = isEcho || (control && control->HasJustAppeared());
    Finger& now = Fingers[finger] = {.event = {finger, pixel, pixel},
                                     .pressed = isTooEarly ? Ref<Component>() : target,
                                     .dragged = Find(hit, true),
                                     .overCanvas = hit || isEcho};
    ComeOver(now, hit);
    Tell(now.pressed, &PointerTarget::OnPointerDown, now.event);
}

void Move(int finger, Vec2 pixel) {
    auto found = Fingers.find(finger);
    if (found == Fingers.end())
        return;
    Finger& now = found->second;
    now.event.Delta = pixel - now.event.Pixel;
    now.event.Pixel = pixel;
    now.event.Dragged |= glm::distance(pixel, now.event.Start) > Reach;
    bool begins = now.event.Dragged && now.dragged && !std::exchange(now.dragging, true);
    ComeOver(now, Canvas::Screen().WidgetAt(pixel));
    if (begins)
        Tell(now.dragged, &PointerTarget::OnBeginDrag, now.event);
    if (now.dragging)
        Tell(now.dragged, &PointerTarget::OnDrag, now.event);
}

static void Lift(int finger, bool mayClick) {
    auto found = Fingers.find(finger);
    if (found == Fingers.end())
        return;
    Finger now = found->second;
    Fingers.erase(found);
    if (now.overCanvas)
        LiftedFromCanvas.push_back(finger);
    if (now.dragging)
        Tell(now.dragged, &PointerTarget::OnEndDrag, now.event);
    bool clicks = mayClick && !now.dragging && (now.under ? now.under : now.underDraggable) == now.pressed;
    Tell(now.pressed, &PointerTarget::OnPointerUp, now.event);
    ComeOver(now, nullptr);
    if (clicks && ControlOf(now.pressed))
        LastTap = {now.pressed, now.event.Pixel, Time::Frame()};
    if (clicks)
        Tell(now.pressed, &PointerTarget::OnPointerClick, now.event);
}

void Release(int finger, Vec2 pixel) {
    Move(finger, pixel);
    Lift(finger, true);
}

void Cancel(int finger) { Lift(finger, false); }

void Wheel(Vec2 pixel, float steps) {
    for (Ref<Component> at = Find(Canvas::Screen().WidgetAt(pixel), true); at;) {
        bool taken = false;
        Tell(at, [&](PointerTarget& target) { taken = target.OnWheel(steps); });
        Object* above = taken || !at ? nullptr : at->Owner().Parent();
        at = above ? Find(above->GetInParents<Widget>(), true) : Ref<Component>();
    }
}

void TakeInput() {
    Beginnings[size_t(Time::Frame()) % Beginnings.size()] = Time::Unscaled();
    LiftedFromCanvas.clear();
    if (!Input::Touches().empty())
        Mouse.event.Pixel = Input::Pointer();  // a finger leaves nothing behind where it was lifted
    else if (Input::Pointer() != Mouse.event.Pixel)
        Hover(Input::Pointer());
    for (const Touch& touch : std::vector(Input::Touches()))
        switch (touch.Phase) {
        case TouchPhase::Began: Press(touch.FingerId, touch.Position); break;
        case TouchPhase::Moved: Move(touch.FingerId, touch.Position); break;
        case TouchPhase::Stationary: break;
        case TouchPhase::Ended: Release(touch.FingerId, touch.Position); break;
        case TouchPhase::Canceled: Cancel(touch.FingerId); break;
        }
    if (float steps = Input::Wheel().y)
        Wheel(Input::Pointer(), steps);
}

bool IsOverCanvas(int finger) {
    auto found = Fingers.find(finger);
    return found != Fingers.end() ? found->second.overCanvas : std::ranges::count(LiftedFromCanvas, finger) > 0;
}

}  // namespace Pointers
