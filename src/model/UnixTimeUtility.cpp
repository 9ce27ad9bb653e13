/*
 * Turns seconds since 1970 into DateTime, and tells the current time shifted by an offset that
 * each thread sets for itself.
 */
#include "model/UnixTimeUtility.h"

static constexpr int64_t MILLISECOND = DateTime::SECOND / 1000;
static constexpr double NEVER = 2'500'000'000;

static thread_local double Offset = 0;      // a server beside a client has a clock of its own

const DateTime UnixTimeUtility::Epoch = DateTime::Of(1970, 1, 1);

/// Halves away from zero.
static int64_t Milliseconds(double seconds) { return ToLong(std::round(seconds * 1000)); }

DateTime UnixTimeUtility::NowDateTime() {
    // The clock is rounded to ticks but the offset to milliseconds: 0.0016 seconds of offset add 2
    // ms.
    return Epoch.AddTicks(ToLong(std::round(Clock::Now() * DateTime::SECOND)) + Milliseconds(Offset) * MILLISECOND);
}

DateTime UnixTimeUtility::FromUnixTime(double unixTime) {
    // The lower bound limits the count to -1e14 milliseconds before it is multiplied into ticks.
    return unixTime > NEVER ? DateTime::MaxValue : Epoch.AddTicks(Milliseconds(std::max(unixTime, -1e11)) * MILLISECOND);
}

double UnixTimeUtility::ServerTimeOffset() { return Offset; }
void UnixTimeUtility::SetServerTimeOffset(double offset) { Offset = offset; }
