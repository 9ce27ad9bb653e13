/*
 * Turns seconds since 1970 into text by a pattern, and text of one fixed shape back into seconds.
 * Write does the formatting for both clocks and is told by `split` whether to use UTC or local
 * time. ReadDate leans on it too: it writes the moment it has read and compares the texts.
 */
#include "engine/base/DateText.h"
#include "engine/base/Math.h"
#include <algorithm>
#include <charconv>
#include <cstdio>
#include <ctime>

static constexpr double FIRST_SECOND = -62135596800, LAST_SECOND = 253402300799;
static constexpr const char* MONTHS[] = {"January", "February", "March",     "April",   "May",      "June",
                                         "July",    "August",   "September", "October", "November", "December"};

static std::string Padded(int64_t number, size_t digits) {
    std::string text = std::to_string(number);
    return std::string(digits > text.size() ? digits - text.size() : 0, '0') + text;
}

static std::string Write(double time, std::string_view pattern, tm* (*split)(const time_t*, tm*)) {
    // Only NaN differs from itself; it becomes 0, the start of 1970.
    time = time == time ? std::clamp(time, FIRST_SECOND, LAST_SECOND) : 0;
    // As doubles, 0.29 * 100 falls just short of 29, and without the addition the floor would be
    // 28.
    int64_t hundredths = int64_t(std::floor(time * 100 + 1e-4));  // a moment that was written in decimal stays what it was
    // Keeps the fraction positive before 1970: -0.25 is -25 hundredths, which become second -1 and
    // 75 hundredths.
    int64_t fraction = (hundredths % 100 + 100) % 100;
    time_t seconds = time_t((hundredths - fraction) / 100);
    tm date{};
    split(&seconds, &date);
    auto part = [&](char letter, size_t count) -> std::string {
        switch (letter) {
        // tm_year counts from 1900: 131 is 2031, or 31 in short.
        case 'y': return count > 2 ? Padded(date.tm_year + 1900, count) : Padded(date.tm_year % 100, count);
        case 'M':
            return count > 3    ? MONTHS[date.tm_mon]
                   : count == 3 ? std::string(MONTHS[date.tm_mon], 3)
                                : Padded(date.tm_mon + 1, count);
        case 'd': return Padded(date.tm_mday, count);
        case 'H': return Padded(date.tm_hour, count);
        case 'm': return Padded(date.tm_min, count);
        case 's': return Padded(date.tm_sec, count);
        case 'f': return Padded(fraction, 2);
        default: return std::string(count, letter);
        }
    };
    std::string out;
    for (size_t i = 0, end; i < pattern.size(); i = end) {
        // A run ends at the next different character; when there is none, npos is cut down to the
        // pattern's end.
        end = std::min(pattern.find_first_not_of(pattern[i], i), pattern.size());
        out += part(pattern[i], end - i);
    }
    return out;
}

std::string DateText(double time, std::string_view pattern) { return Write(time, pattern, gmtime_r); }
std::string LocalDateText(double time, std::string_view pattern) {
    tzset();  // the player may have travelled since
    return Write(time, pattern, localtime_r);
}

std::optional<double> ReadDate(std::string_view text) {
    static constexpr std::string_view SHAPE = "0000-00-00T00:00:00", WRITTEN = "yyyy-MM-ddTHH:mm:ss";
    if (text.size() <= SHAPE.size() || text.back() != 'Z')
        return std::nullopt;
    const std::string whole(text.substr(0, SHAPE.size()));
    std::string_view decimals = text.substr(SHAPE.size(), text.size() - SHAPE.size() - 1);
    tm date{};
    if (std::sscanf(whole.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d", &date.tm_year, &date.tm_mon, &date.tm_mday, &date.tm_hour,
                    &date.tm_min, &date.tm_sec) != 6)
        return std::nullopt;
    date.tm_year -= 1900;
    date.tm_mon -= 1;
    const auto seconds = double(timegm(&date));
    // timegm turns the 30th of February 2031 into the 2nd of March, and sscanf lets signs and
    // blanks through; in both cases the text written back differs.
    if (DateText(seconds, WRITTEN) != whole)  // the 30th of February, for example
        return std::nullopt;
    if (decimals.empty())
        return seconds;
    const size_t digits = decimals.size() - 1;
    int64_t fraction = 0;
    // from_chars accepts a minus sign, hence the test for less than 0. With ".5" there is 1 digit,
    // so 5 / 10 is added.
    if (decimals[0] != '.' || digits < 1 || digits > 9 ||
        std::from_chars(decimals.data() + 1, decimals.data() + decimals.size(), fraction).ptr !=
            decimals.data() + decimals.size() ||
        fraction < 0)
        return std::nullopt;
    return seconds + double(fraction) / std::pow(10., digits);
}
