/*
 * Converts between DateTime and the stored text, in both directions. The fraction of a second is
 * written only if there is one, with seven digits.
 */
#include "account/StoredDate.h"
#include <cstdio>
#include <cstdlib>

StoredDate::StoredDate(DateTime date) {
    // Half past two in the afternoon is second 52200: 52200 / 3600 gives 14, and 870 % 60 gives
    // 30.
    int second = int(date.TimeOfDay() / DateTime::SECOND), fraction = int(date.TimeOfDay() % DateTime::SECOND);
    char text[64];
    int length = std::snprintf(text, sizeof text, "%04d-%02d-%02dT%02d:%02d:%02d", date.Year(), date.Month(), date.Day(),
                               second / 3600, second / 60 % 60, second % 60);
    if (fraction)
        std::snprintf(text + length, sizeof text - size_t(length), ".%07d", fraction);
    _text = std::string(text) + 'Z';
}

StoredDate::operator DateTime() const {
    // Parts that sscanf can't read keep these values, so an unreadable text becomes midnight on
    // the first day of year 1.
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
    char fraction[8] = "";
    std::sscanf(_text.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d.%7[0-9]", &year, &month, &day, &hour, &minute, &second, fraction);
    std::string ticks = fraction;
    // Pads on the right, as these are decimals: ".5" becomes 5000000 ticks, not 5.
    ticks.resize(7, '0');
    return DateTime::Of(year, month, day, hour, minute, second).AddTicks(std::atoi(ticks.c_str()));
}
