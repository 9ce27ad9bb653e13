#pragma once
#include "engine/animation/Ease.h"
#include "engine/base/Task.h"
#include "engine/base/Time.h"

/// Calls `show` with 0 to 1 every frame for `seconds` of game time. Start it as a routine of what it moves, and it ends with
/// that; stopping the routine leaves everything where it is.
Task<> Tween(float seconds, std::function<void(float share)> show, Ease ease = Ease::InOut);
