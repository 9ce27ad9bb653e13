#include "engine/canvas/Pointer.h"
#include "engine/canvas/Canvas.h"
#include "engine/device/Input.h"
#include "engine/scene/Scene.h"
#include <map>

namespace Pointers {

struct Finger {
    PointerEvent event;
    Ref<Component> pressed, dragged;
    bool overCanvas = false, dragging = false;
};
static std::map<int, Finger> Fingers;
static float Reach = 18;

float TapReach() { return Reach; }
void SetTapReach(float pixels) { Reach = pixels; }

static PointerTarget* TargetOf(const Ref<Component>& component) { return component ? dynamic_cast<PointerTarget*>(component.Get()) : nullptr; }

static Ref<Component> Find(Widget* hit, bool drags) {
    for (Object* at = hit ? &hit->Owner() : nullptr; at; at = at->Parent())
        for (Component* component : at->Components())
            if (component->ActiveAndEnabled())
                if (auto* target = dynamic_cast<PointerTarget*>(component); target && (!drags || target->TakesDrags()))
                    return component;
    return {};
}

template <class Call>
static void Tell(const Ref<Component>& component, Call call) {
    if (PointerTarget* target = TargetOf(component))
        Frame::Guarded(*component, [&] { call(*target); });
}

void Press(int finger, Vec2 pixel) {
    Widget* hit = Canvas::Screen().WidgetAt(pixel);
    Finger& now = Fingers[finger] = Finger{};
    now.event = {finger, pixel, pixel};
    now.overCanvas = hit != nullptr;
    now.pressed = Find(hit, false);
    now.dragged = Find(hit, true);
    PointerEvent event = now.event;
    Tell(now.pressed, [&](PointerTarget& target) { target.OnPointerDown(event); });
}

void Move(int finger, Vec2 pixel) {
    auto found = Fingers.find(finger);
    if (found == Fingers.end())
        return;
    Finger& now = found->second;
    now.event.Delta = pixel - now.event.Pixel;
    now.event.Pixel = pixel;
    if (!now.event.Dragged && glm::distance(pixel, now.event.Start) > Reach) {
        now.event.Dragged = true;
        if (now.dragged) {
            now.dragging = true;
            PointerEvent event = now.event;
            if (now.pressed && !(now.pressed == now.dragged))
                Tell(now.pressed, [&](PointerTarget& target) { target.OnPointerExit(event); });
            Tell(now.dragged, [&](PointerTarget& target) { target.OnBeginDrag(event); });
        }
    }
    if (now.dragging) {
        PointerEvent event = now.event;
        Tell(now.dragged, [&](PointerTarget& target) { target.OnDrag(event); });
    }
}

void Release(int finger, Vec2 pixel) {
    Move(finger, pixel);
    auto found = Fingers.find(finger);
    if (found == Fingers.end())
        return;
    Finger now = found->second;
    Fingers.erase(found);
    if (now.dragging)
        Tell(now.dragged, [&](PointerTarget& target) { target.OnEndDrag(now.event); });
    bool stillOver = Find(Canvas::Screen().WidgetAt(pixel), false) == now.pressed;
    Tell(now.pressed, [&](PointerTarget& target) { target.OnPointerUp(now.event); });
    if (stillOver && !now.dragging)
        Tell(now.pressed, [&](PointerTarget& target) { target.OnPointerClick(now.event); });
}

void Cancel(int finger) {
    auto found = Fingers.find(finger);
    if (found == Fingers.end())
        return;
    Finger now = found->second;
    Fingers.erase(found);
    if (now.dragging)
        Tell(now.dragged, [&](PointerTarget& target) { target.OnEndDrag(now.event); });
    Tell(now.pressed, [&](PointerTarget& target) {
        target.OnPointerExit(now.event);
        target.OnPointerUp(now.event);
    });
}

void Wheel(Vec2 pixel, float steps) {
    for (Ref<Component> at = Find(Canvas::Screen().WidgetAt(pixel), true); at;) {
        bool taken = false;
        Tell(at, [&](PointerTarget& target) { taken = target.OnWheel(steps); });
        Object* above = taken || !at ? nullptr : at->Owner().Parent();
        at = above ? Find(above->GetInParents<Widget>(), true) : Ref<Component>();
    }
}

void TakeInput() {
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
    return found != Fingers.end() && found->second.overCanvas;
}

void HandDragTo(int finger, Component* target) {
    auto found = Fingers.find(finger);
    if (found == Fingers.end())
        return;
    found->second.dragged = target;
    if (found->second.dragging) {
        PointerEvent event = found->second.event;
        Tell(found->second.dragged, [&](PointerTarget& other) { other.OnBeginDrag(event); });
    }
}

}
