#include "engine/base/Time.h"
#include <ctime>
#include <mutex>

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

void SetNow(float now) { Scaled = now; }

void Advance(double seconds) {
    LastRealDelta = float(seconds);
    LastDelta = LastRealDelta * CurrentScale;
    Real += seconds;
    Scaled += double(LastDelta);
    Frames++;
}

}  // namespace Time

namespace Clock {

struct Setting {
    double Shift = 0;
    bool Stands = false;  // at `Shift`
};
static Setting Current;
static std::mutex Lock;  // a server beside the client reads it on its own thread

static void Change(Setting setting) {
    std::lock_guard lock(Lock);
    Current = setting;
}

static double Read(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// Whoever sets the device's clock while the game runs doesn't set the game's: it goes on from its start, in the device's sleep
/// too.
static double Device() {
    static const double AT_BOOT = Read(CLOCK_REALTIME) - Read(CLOCK_BOOTTIME);
    return AT_BOOT + Read(CLOCK_BOOTTIME);
}

double Now() {
    std::lock_guard lock(Lock);
    return Current.Stands ? Current.Shift : Device() + Current.Shift;
}

void Set(double now) { Change({now - Device()}); }
void Stop(double now) { Change({now, true}); }
void UseDevice() { Change({}); }

}  // namespace Clock
