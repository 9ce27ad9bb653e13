#include "engine/base/Time.h"
#include <chrono>

namespace Time {

static double Scaled = 0, Real = 0;
static float LastDelta = 0, LastRealDelta = 0, CurrentScale = 1;
static int Frames = 0;

float Delta() { return LastDelta; }
float Now() { return float(Scaled); }
float UnscaledDelta() { return LastRealDelta; }
double Unscaled() { return Real; }
int Frame() { return Frames; }
float Scale() { return CurrentScale; }
void SetScale(float scale) { CurrentScale = scale < 0 ? 0 : scale; }

void Advance(double seconds) {
    LastRealDelta = float(seconds);
    LastDelta = LastRealDelta * CurrentScale;
    Real += seconds;
    Scaled += double(LastDelta);
    Frames++;
}

}

namespace Clock {

static double Shift = 0;
static bool Stands = false;         // at `Shift`

static double Device() {
    using namespace std::chrono;
    return duration<double>(system_clock::now().time_since_epoch()).count();
}

double Now() { return Stands ? Shift : Device() + Shift; }

void Set(double now) {
    Stands = false;
    Shift = now - Device();
}

void Stop(double now) {
    Stands = true;
    Shift = now;
}

void UseDevice() {
    Stands = false;
    Shift = 0;
}

}
