/*
 * Steps back from a day's 00:00 to the day on which its week or month began.
 */
#include "model/time/DateTimeExtensions.h"

DateTime DateTimeExtensions::StartOfWeek(DateTime dt, DayOfWeek startOfWeek) {
    // The 7 keeps the difference from going negative: a Sunday in weeks from Monday gives (7 + 0 -
    // 1) % 7 = 6 days back.
    return dt.Date().AddDays(-((7 + int(dt.DayOfWeek()) - int(startOfWeek)) % 7));
}

DateTime DateTimeExtensions::StartOfMonth(DateTime dt) { return dt.Date().AddDays(1 - dt.Day()); }
