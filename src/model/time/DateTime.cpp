/*
 * Turns tick counts into calendar dates and back, and does the arithmetic on them. Hours and days
 * become ticks and go through AddTicks, which stops at MinValue and MaxValue. Months are counted
 * as whole numbers, checked against the calendar's ends, and only then rebuilt through Of, which
 * checks nothing itself.
 */
#include "model/time/DateTime.h"
#include <algorithm>
#include <chrono>

using namespace std::chrono;

static constexpr sys_days FIRST_DAY = sys_days(year(1) / January / 1);

constinit const DateTime DateTime::MinValue{0};
// The last tick before the year 10000 begins.
constinit const DateTime DateTime::MaxValue{(sys_days(year(10000) / January / 1) - FIRST_DAY).count() * DAY - 1};

static year_month_day DateOf(int64_t ticks) { return FIRST_DAY + days(ticks / DateTime::DAY); }

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second) {
    sys_days date = std::chrono::year(year) / month / day;
    return {(date - FIRST_DAY).count() * DAY + (hour * 3600 + minute * 60 + second) * SECOND};
}

int DateTime::Year() const { return int(DateOf(Ticks).year()); }
int DateTime::Month() const { return int(unsigned(DateOf(Ticks).month())); }
int DateTime::Day() const { return int(unsigned(DateOf(Ticks).day())); }

DateTime DateTime::AddTicks(int64_t ticks) const {
    // Compares with the room that is left, because the sum itself could overflow.
    if (ticks > MaxValue.Ticks - Ticks)
        return MaxValue;
    return ticks < -Ticks ? MinValue : DateTime{Ticks + ticks};
}

/// Cut to what spans the whole calendar, so that the product can't overflow.
static int64_t Times(int count, int64_t ticks) {
    // One more than fits, so that a count that was cut still runs past the end and AddTicks stops
    // there.
    int64_t most = DateTime::MaxValue.Ticks / ticks + 1;
    return std::clamp<int64_t>(count, -most, most) * ticks;
}

DateTime DateTime::AddHours(int hours) const { return AddTicks(Times(hours, 3600 * SECOND)); }

DateTime DateTime::AddDays(int days) const { return AddTicks(Times(days, DAY)); }

DateTime DateTime::AddMonths(int months) const { return OnMonth(months, Day()); }

DateTime DateTime::OnMonth(int months, int day) const {
    // Months since a year 0: January 2024 plus 13 is 24288 + 13 = 24301, which divides into the
    // year 2025 and the remainder 1, February. Less than 12 would be before the year 1.
    int64_t month = int64_t(Year()) * 12 + Month() - 1 + months;
    if (month < 12)
        return MinValue;
    if (month >= 120'000)
        return MaxValue;
    year_month target = year(int(month / 12)) / std::chrono::month(unsigned(month % 12 + 1));
    int last = int(unsigned((target / std::chrono::last).day()));
    return Of(int(month / 12), int(month % 12 + 1), std::min(day, last)).AddTicks(TimeOfDay());
}
