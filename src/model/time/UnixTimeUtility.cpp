#include "model/time/UnixTimeUtility.h"

static constexpr int64_t MILLISECOND = DateTime::SECOND / 1000;
static constexpr double NEVER = 2'500'000'000;

static thread_local double Offset = 0;  // a server beside a client has a clock of its own

constinit const DateTime UnixTimeUtility::Epoch{719'162 * DateTime::DAY};

/// To a whole millisecond, halves away from zero; never more than the calendar is long, whatever a server says.
static int64_t Ticks(double seconds) { return ToLong(std::round(std::clamp(seconds, -4e11, 4e11) * 1000)) * MILLISECOND; }

DateTime UnixTimeUtility::NowDateTime() {
    return Epoch.AddTicks(ToLong(std::round(Clock::Now() * DateTime::SECOND)) + ServerTimeOffsetTimeSpan());
}

DateTime UnixTimeUtility::FromUnixTime(double unixTime) {
    return unixTime > NEVER ? DateTime::MaxValue : Epoch.AddTicks(Ticks(unixTime));
}

double UnixTimeUtility::ServerTimeOffset() { return Offset; }
int64_t UnixTimeUtility::ServerTimeOffsetTimeSpan() { return Ticks(Offset); }
void UnixTimeUtility::SetServerTimeOffset(double offset) { Offset = offset; }
