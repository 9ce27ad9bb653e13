#pragma once
#include "engine/canvas/Widget.h"
#include "engine/device/Input.h"
#include "engine/render/Picture.h"

/// Looks at the screen and uses it as a player would, for tests and tools. It works with and without a window.
/// A place is an id or the name of an object, or several with slashes, outermost first: "MessageBoxPanel/_okButton". What isn't
/// shown isn't found.
namespace Robot {

/// The topmost widget there, or nothing.
Widget* Find(std::string_view place);
/// Throws when it isn't there, with what is.
Widget& At(std::string_view place);
template <class T> T& At(std::string_view place) {
    if (T* found = At(place).Owner().Get<T>())
        return *found;
    throw std::runtime_error(std::string(place) + " is no " + std::string(ClassName<T>()));
}

bool CanTap(std::string_view place);
/// Throws when something else lies over it, as a player couldn't tap it then. What is just closing is tapped in vain.
void Tap(std::string_view place);
/// From the middle of the widget, in canvas units.
void Drag(std::string_view place, Vec2 way, float seconds = 0.2f);
/// From one pixel to another, wherever they are.
void Swipe(Vec2 from, Vec2 to, float seconds = 0.2f);
/// Taps a text field and writes into it.
void Type(std::string_view place, std::string text);
void PressKey(Key key);

/// Frames until nothing moves any more. False when something still does after `seconds`.
bool Settle(float seconds = 5);
void Run(float seconds);

/// The objects as text.
std::string Tree(std::string_view place = {});
/// What a player sees, drawn anew.
Picture Look(int width = 1280, int height = 720);

}  // namespace Robot
