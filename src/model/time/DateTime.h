#pragma once
#include "model/time/DayOfWeek.h"
#include <compare>
#include <cstdint>

/// A moment of the UTC calendar, from the year 1 to 9999, to 100 nanoseconds. Adding stops at either end.
struct DateTime {
    int64_t Ticks = 0;  // of 100 nanoseconds, since the year 1 began

    static constexpr int64_t SECOND = 10'000'000, DAY = 86'400 * SECOND;
    static const DateTime MinValue, MaxValue;

    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    auto operator<=>(const DateTime&) const = default;

    DateTime Date() const { return {Ticks - Ticks % DAY}; }  // its day's 00:00
    int64_t TimeOfDay() const { return Ticks % DAY; }
    int Year() const;
    int Month() const;
    int Day() const;
    ::DayOfWeek DayOfWeek() const { return ::DayOfWeek((Ticks / DAY + 1) % 7); }

    DateTime AddTicks(int64_t ticks) const;
    DateTime AddHours(int hours) const;
    DateTime AddDays(int days) const;
    /// On the same day of the month, or the last one of a shorter month.
    DateTime AddMonths(int months) const;
    /// The same for another day than its own: what began on a 31st is back there after February.
    DateTime OnMonth(int months, int day) const;
};

/// In seconds.
inline double operator-(DateTime left, DateTime right) { return double(left.Ticks - right.Ticks) / double(DateTime::SECOND); }
