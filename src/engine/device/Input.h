#pragma once
#include "engine/base/Fields.h"
#include "engine/base/Math.h"

ENUM(TouchPhase, Began, Moved, Stationary, Ended, Canceled)

/// A finger on the screen, or the mouse with its button down.
struct Touch {
    int FingerId = 0;
    TouchPhase Phase = TouchPhase::Began;
    Vec2 Position{};  // pixels from the upper left corner, like the canvas's
};

/// `Escape` is a phone's back key too.
ENUM(Key, None, Backspace, Tab, Return, Escape, Space, Delete, LeftArrow, RightArrow, UpArrow, DownArrow, Home, End, PageUp,
     PageDown, Alpha0, Alpha1, Alpha2, Alpha3, Alpha4, Alpha5, Alpha6, Alpha7, Alpha8, Alpha9, A, B, C, D, E, F, G, H, I, J, K, L,
     M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, F1, F2, F3,
     F4, F5, F6, F7, F8, F9, F10, F11, F12, Count)

/// One step of writing into a text field: a finished piece of text, or a key, which comes again while it is held.
struct Stroke {
    std::string Text;
    Key Code = Key::None;
    bool Shift = false, Control = false;
};

/// What the player does, frame by frame. Whatever happens between two frames is told in the next one; what is too quick for a
/// frame, like a finger that comes and goes, is spread over several, so that nobody misses it.
namespace Input {

/// Fingers that are down, in the order in which they came, and for one frame those that have just left.
const std::vector<Touch>& Touches();
const Touch* FindTouch(int fingerId);
/// Where the mouse is, or where the last finger was.
Vec2 Pointer();
/// Notches of the mouse wheel: x to the right, y away from the player.
Vec2 Wheel();

bool IsKeyHeld(Key key);
bool IsKeyPressed(Key key);  // has gone down in this frame

/// A text field has the focus. `caret` is where the input method shows its choices: upper left corner and size, in pixels.
void StartText(Vec2 caret, Vec2 size);
void StopText();
bool IsWriting();
const std::vector<Stroke>& Strokes();
/// What the input method is putting together: shown at the caret, but not yet text.
const std::string& Composition();

// What the window feeds in, and tests.
void TouchDown(int fingerId, Vec2 position);
void TouchMove(int fingerId, Vec2 position);
void TouchUp(int fingerId, Vec2 position);
void MovePointer(Vec2 position);
void TurnWheel(Vec2 notches);
/// `again`: it is held and repeats itself.
void KeyDown(Key key, bool again = false);
void KeyUp(Key key);
void Write(std::string text);
void Compose(std::string text);
/// All fingers are cancelled and all keys let go, since the player is elsewhere.
void LetGo();
/// As at the start of the program, for tests.
void Reset();

}  // namespace Input
