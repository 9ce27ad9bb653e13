/*
 * Turns raw events into a frame-by-frame picture of what the player does. TouchDown, KeyDown,
 * Write and the like append to a queue and track what is down at this moment; Advance then moves
 * the queue into the touches, keys, strokes and pointer of the frame. Queries such as Touches call
 * Advance first, so the first one in a frame does the work. What would hide an earlier event of
 * the same finger or key goes back into the queue for the next frame.
 */
#include "engine/device/Input.h"
#include "engine/base/Time.h"
#include "engine/device/Window.h"
#include "engine/scene/Scene.h"
#include <algorithm>
#include <bitset>

namespace Input {

struct Happening {
    // The finger kinds must stay first, up to FingerCancel: Advance compares with `<=` to
    // recognise them.
    enum What {
        FingerDown,
        FingerMove,
        FingerUp,
        FingerCancel,
        PointerMove,
        WheelTurn,
        KeyGoesDown,
        KeyGoesUp,
        Writing,
        Composing
    };
    What what;
    int subject = 0;  // the finger or the key
    Vec2 position{};
    Stroke stroke;
};

using Keys = std::bitset<size_t(Key::Count)>;

struct State {
    // As the device is now, ahead of the frame.
    std::vector<Happening> queue;
    // Decides what may be queued: moves and ups of a finger that isn't in here are ignored.
    std::vector<int> fingersDown;
    Keys keysDown;

    // As this frame sees it.
    int frame = -1;
    std::vector<Touch> touches;
    std::vector<Stroke> strokes;
    Keys held, pressed;
    Vec2 pointer{}, wheel{};
    std::string composition;
    bool writing = false;
};
static State Now;

static std::vector<Touch>::iterator TouchOf(int finger) {
    return std::find_if(Now.touches.begin(), Now.touches.end(), [=](const Touch& touch) { return touch.FingerId == finger; });
}

/// False when this frame has already told something of the finger that the player must not miss.
static bool TakeFinger(const Happening& happening) {
    auto touch = TouchOf(happening.subject);
    if (happening.what == Happening::FingerDown) {
        // The finger's last touch has ended in this very frame and is still listed, so the new one
        // has to wait until it is gone.
        if (touch != Now.touches.end())
            return false;
        Now.touches.push_back({happening.subject, TouchPhase::Began, happening.position});
    } else {
        // The touch exists here: a move, up or cancel is queued only after its down, and waits
        // behind it if that is delayed.
        if (touch->Phase == TouchPhase::Began)
            return false;
        touch->Phase = happening.what == Happening::FingerMove ? TouchPhase::Moved
                       : happening.what == Happening::FingerUp ? TouchPhase::Ended
                                                               : TouchPhase::Canceled;
        // A cancelled touch keeps its last known position, since LetGo has none to give.
        if (happening.what != Happening::FingerCancel)
            touch->Position = happening.position;
    }
    // Looked up again, because push_back may have invalidated the iterator.
    Now.pointer = TouchOf(happening.subject)->Position;
    return true;
}

static bool Take(Happening& happening) {
    size_t key = size_t(happening.subject);
    switch (happening.what) {
    case Happening::PointerMove: Now.pointer = happening.position; return true;
    // Several turns within one frame add up, while of several pointer moves the last one wins.
    case Happening::WheelTurn: Now.wheel += happening.position; return true;
    case Happening::KeyGoesDown: Now.held[key] = Now.pressed[key] = true; return true;
    case Happening::KeyGoesUp:
        // A key that went down and up between two frames is held for this one, and let go in the
        // next.
        if (Now.pressed[key])
            return false;
        Now.held[key] = false;
        return true;
    case Happening::Writing:
        // Finished writing takes the place of what the input method was still composing.
        Now.composition.clear();
        Now.strokes.push_back(std::move(happening.stroke));
        return true;
    case Happening::Composing: Now.composition = std::move(happening.stroke.Text); return true;
    default: return TakeFinger(happening);
    }
}

/// Once a frame, by whoever asks first.
static void Advance() {
    if (Now.frame == Time::Frame())
        return;
    Now.frame = Time::Frame();
    // Touches that ended were shown for one frame and go now; the rest are stationary until the
    // queue says otherwise.
    std::erase_if(Now.touches,
                  [](const Touch& touch) { return touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Canceled; });
    for (Touch& touch : Now.touches)
        touch.Phase = TouchPhase::Stationary;
    Now.pressed.reset();
    Now.strokes.clear();
    Now.wheel = {};

    std::vector<Happening> later;
    auto isKey = [](const Happening& happening) {
        return happening.what == Happening::KeyGoesDown || happening.what == Happening::KeyGoesUp;
    };
    // For example, down, move and up of one finger arrive together. The first frame takes the down
    // and puts off the move; the up must then wait behind it. The next frame takes both, and the
    // touch goes straight to Ended at its last position.
    for (Happening& happening : std::exchange(Now.queue, {})) {
        bool waits = happening.what <= Happening::FingerCancel || isKey(happening);
        // Fingers and keys number their subjects separately, so finger 1 must not wait for key 1.
        bool behind = waits && std::any_of(later.begin(), later.end(), [&](const Happening& other) {
                          return other.subject == happening.subject && isKey(other) == isKey(happening);
                      });
        if (behind || !Take(happening))
            later.push_back(std::move(happening));
    }
    Now.queue = std::move(later);
}
// Runs before main, so that Advance has its step in each frame even if nobody asks for input.
static const bool registered = (Frame::AddStep(Frame::Stage::Input, Advance), true);

const std::vector<Touch>& Touches() {
    Advance();
    return Now.touches;
}
const Touch* FindTouch(int fingerId) {
    Advance();
    auto touch = TouchOf(fingerId);
    return touch == Now.touches.end() ? nullptr : &*touch;
}
Vec2 Pointer() {
    Advance();
    return Now.pointer;
}
Vec2 Wheel() {
    Advance();
    return Now.wheel;
}
bool IsKeyHeld(Key key) {
    Advance();
    return Now.held[size_t(key)];
}
bool IsKeyPressed(Key key) {
    Advance();
    return Now.pressed[size_t(key)];
}

void StartText(Vec2 caret, Vec2 size) {
    Window::SetCaret(caret, size);
    // May be called repeatedly to move the caret; the keyboard is only called up the first time.
    if (!std::exchange(Now.writing, true))
        Window::ShowKeyboard(true);
}
void StopText() {
    if (!std::exchange(Now.writing, false))
        return;
    Now.composition.clear();
    Window::ShowKeyboard(false);
}
bool IsWriting() { return Now.writing; }
const std::vector<Stroke>& Strokes() {
    Advance();
    return Now.strokes;
}
const std::string& Composition() {
    Advance();
    return Now.composition;
}

static bool IsDown(int finger) {
    return std::find(Now.fingersDown.begin(), Now.fingersDown.end(), finger) != Now.fingersDown.end();
}

void TouchDown(int fingerId, Vec2 position) {
    // A second down without an up counts as a move, so that one finger never has two touches.
    if (IsDown(fingerId))
        return TouchMove(fingerId, position);
    Now.fingersDown.push_back(fingerId);
    Now.queue.push_back({Happening::FingerDown, fingerId, position});
}
void TouchMove(int fingerId, Vec2 position) {
    if (IsDown(fingerId))
        Now.queue.push_back({Happening::FingerMove, fingerId, position});
}
void TouchUp(int fingerId, Vec2 position) {
    if (std::erase(Now.fingersDown, fingerId))
        Now.queue.push_back({Happening::FingerUp, fingerId, position});
}
void MovePointer(Vec2 position) { Now.queue.push_back({Happening::PointerMove, 0, position}); }
void TurnWheel(Vec2 notches) { Now.queue.push_back({Happening::WheelTurn, 0, notches}); }

void KeyDown(Key key, bool again) {
    // A repeat adds no new press, but it does add a stroke below, so a held Backspace goes on
    // deleting.
    if (!again && !Now.keysDown[size_t(key)])
        Now.queue.push_back({Happening::KeyGoesDown, int(key)});
    Now.keysDown[size_t(key)] = true;
    // Reads the keys as they are now, not as the frame sees them, so the stroke carries the
    // modifiers of its own moment.
    auto either = [](Key left, Key right) { return Now.keysDown[size_t(left)] || Now.keysDown[size_t(right)]; };
    Now.queue.push_back({Happening::Writing,
                         0,
                         {},
                         {"", key, either(Key::LeftShift, Key::RightShift), either(Key::LeftControl, Key::RightControl)}});
}
void KeyUp(Key key) {
    if (Now.keysDown[size_t(key)])
        Now.queue.push_back({Happening::KeyGoesUp, int(key)});
    Now.keysDown[size_t(key)] = false;
}
void Write(std::string text) {
    // An empty stroke would still wipe the composition.
    if (!text.empty())
        Now.queue.push_back({Happening::Writing, 0, {}, {std::move(text)}});
}
void Compose(std::string text) { Now.queue.push_back({Happening::Composing, 0, {}, {std::move(text)}}); }

void LetGo() {
    // The list is emptied, so an up that arrives afterwards finds no finger and is ignored.
    for (int finger : std::exchange(Now.fingersDown, {}))
        Now.queue.push_back({Happening::FingerCancel, finger});
    for (size_t key = 0; key < Now.keysDown.size(); key++)
        KeyUp(Key(key));
}

void Reset() {
    // Must come before the state is cleared, or the keyboard would stay open.
    StopText();
    Now = {};
}

}  // namespace Input
