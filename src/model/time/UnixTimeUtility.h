#pragma once
#include "model/time/DateTime.h"

/// The game server's clock, by which every time rule goes, and times in seconds since 1970. Beyond 2,500,000,000 is never.
struct UnixTimeUtility {
    static const DateTime Epoch;

    static DateTime NowDateTime();
    static DateTime Today() { return NowDateTime().Date(); }
    static double Now() { return ToUnixTime(NowDateTime()); }
    static double ToUnixTime(DateTime dateTime) { return dateTime - Epoch; }
    /// To the nearest millisecond.
    static DateTime FromUnixTime(double unixTime);

    /// How far the server's clock is ahead of the device's, in seconds.
    static double ServerTimeOffset();
    /// The same to a whole millisecond, in the ticks of a DateTime.
    static int64_t ServerTimeOffsetTimeSpan();
    static void SetServerTimeOffset(double offset);
};
