#pragma once
#include "engine/canvas/Widget.h"

struct PointerEvent {
    int Finger = 0;
    Vec2 Pixel{0, 0}, Start{0, 0}, Delta{0, 0};  // on the screen
    bool Dragged = false;                        // went further than a tap may
};

/// What a component on a widget's object answers to touches. The nearest one above the widget that was hit gets them.
class PointerTarget {
public:
    virtual ~PointerTarget() = default;
    virtual void OnPointerDown(const PointerEvent&) {}
    /// Also when the finger has left it, and when it is disabled.
    virtual void OnPointerUp(const PointerEvent&) {}
    virtual void OnPointerClick(const PointerEvent&) {}
    /// A finger, or the mouse, comes over it and leaves it. A lifted finger leaves; one that drags leaves all that take no drags.
    virtual void OnPointerEnter(const PointerEvent&) {}
    virtual void OnPointerExit(const PointerEvent&) {}
    /// Whoever takes drags gets them from the first move on; the pressed one gets no click then.
    virtual bool TakesDrags() const { return false; }
    virtual void OnBeginDrag(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnEndDrag(const PointerEvent&) {}
    virtual bool OnWheel(float) { return false; }
};

/// Fingers and the mouse on the screen's canvas. Without a window a test is the finger.
namespace Pointers {

/// This frame's touches and the mouse wheel, from Input.
void TakeInput();

void Press(int finger, Vec2 pixel);
void Move(int finger, Vec2 pixel);
void Release(int finger, Vec2 pixel);
void Cancel(int finger);
void Wheel(Vec2 pixel, float steps);
/// The mouse moves while no button is down.
void Hover(Vec2 pixel);

/// Where it went down. Still answered in the frame in which it is lifted.
bool IsOverCanvas(int finger);
/// How far a finger may move and still tap, in pixels.
float TapReach();
void SetTapReach(float pixels);
/// For so many seconds a control that has appeared takes no finger, nor does one where another was tapped that has closed.
/// Nothing unless it is set.
inline float SettlingTime = 0;
/// Whether what that frame has changed has been on the screen for less than that.
bool IsSettling(int changedIn);

}  // namespace Pointers
