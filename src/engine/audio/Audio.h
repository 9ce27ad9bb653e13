#pragma once
#include "engine/base/Signal.h"

/// All that sounds, on its way to the device. Without a device everything plays on in silence, by the frame's time.
namespace Audio {

inline constexpr int RATE = 48000;

/// Begins to use the device, if there is one.
void Open();
void Close();
/// Every frame does this.
void Update();

/// Everything stands still, as when the player has left the game.
void SetPaused(bool paused);
bool IsPaused();

/// An output device came or went. What plays goes on; `true` for a change that the game didn't ask for.
inline Signal<bool> OnDeviceChanged;

/// The next frames, left and right in turn. The device's thread takes them from here, and so does a test.
void Mix(float* samples, int frames);

}  // namespace Audio
