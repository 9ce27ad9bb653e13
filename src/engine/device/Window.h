#pragma once
#include "engine/base/Math.h"

/// The window that stands for a phone's screen. Its events go to Input and Device; the game runs as well without it.
namespace Window {

/// Opens it with an OpenGL ES 3 context. Where there is no display, SDL takes its `offscreen` driver by itself: the context is
/// there and nobody sees it. False, and a log line, when there is no context at all.
bool Open(int width = 0, int height = 0);  // 0: as large as the display allows, 16 to 9
void Close();
bool IsOpen();
/// There is a window and a player can see it.
bool IsVisible();

/// On, the window itself is the phone's whole screen; off, a game that asks for full screen gets the display.
void SetWindowed(bool on);

/// Before each frame.
void TakeEvents();
/// The right mouse button, which no phone has, went down among those events.
bool IsSecondaryButtonPressed();
/// Shows what was drawn into the window's own picture.
void Present();

/// Full screen, vertical synchronisation and sleep, as Device has them.
void ApplySettings();
/// The system's input method, and its keyboard on a phone.
void ShowKeyboard(bool show);
void SetCaret(Vec2 corner, Vec2 size);

}  // namespace Window
