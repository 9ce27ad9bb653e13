#pragma once
#include "engine/base/Task.h"
#include "engine/base/Time.h"

enum class Ease { Linear, In, Out, InOut, ExponentialIn, Back };

/// The share of the way at a share of the time, both from 0 to 1.
float Eased(Ease ease, float share);

/// Calls `show` with 0 to 1 every frame for `seconds` of game time. Start it as a routine of what it moves, and it ends with that;
/// stopping the routine leaves everything where it is.
Task<> Tween(float seconds, std::function<void(float share)> show, Ease ease = Ease::InOut);
