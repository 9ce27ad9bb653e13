#include "combat/clock/BattleTime.h"

namespace BattleTime {

static constexpr double START = 100;  // no cooldown reaches back before it, and single precision rounds the same in every battle

static double Passed = START;
static float LastDelta = STEP;
static bool Begun = false;

float Now() { return float(Passed); }
float Delta() { return LastDelta; }
float Share() { return std::min(LastDelta / STEP, 1.f); }

void Restart() {
    Passed = START;
    LastDelta = STEP;
    Begun = false;
}

void Begin() { Begun = true; }
bool HasBegun() { return Begun; }

void Advance(float seconds) {
    LastDelta = seconds;
    Passed += double(seconds);
}

}  // namespace BattleTime
