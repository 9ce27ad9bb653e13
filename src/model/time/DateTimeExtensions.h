#pragma once
#include "model/time/DateTime.h"

/// Where weeks and months begin.
struct DateTimeExtensions {
    static DateTime StartOfWeek(DateTime dt, DayOfWeek startOfWeek);
    /// The next week's first 00:00.
    static DateTime EndOfWeek(DateTime dt, DayOfWeek startOfWeek) { return StartOfWeek(dt, startOfWeek).AddDays(7); }
    static DateTime StartOfMonth(DateTime dt);
};
