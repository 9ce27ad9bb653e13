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

/// `part` answers a run of one letter, or nothing for letters that mean nothing.
template <class Part> static std::string Fill(std::string_view pattern, Part part) {
    std::string out;
    for (size_t i = 0; i < pattern.size();) {
        char c = pattern[i];
        if (c == '%') {
            i++;
        } else if (c == '\\' && i + 1 < pattern.size()) {
            out += pattern[i + 1];
            i += 2;
        } else {
            size_t end = std::min(pattern.find_first_not_of(c, i), pattern.size());
            std::string text = part(c, end - i);
            out += text.empty() ? std::string(pattern.substr(i, end - i)) : text;
            i = end;
        }
    }
    return out;
}

static std::string Write(double time, std::string_view pattern, tm* (*split)(const time_t*, tm*)) {
    time = time == time ? std::clamp(time, FIRST_SECOND, LAST_SECOND) : 0;
    int64_t hundredths = int64_t(std::floor(time * 100 + 1e-4));  // a moment that was written in decimal stays what it was
    int64_t fraction = (hundredths % 100 + 100) % 100;
    time_t seconds = time_t((hundredths - fraction) / 100);
    tm date{};
    split(&seconds, &date);
    return Fill(pattern, [&](char letter, size_t count) -> std::string {
        switch (letter) {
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
        default: return {};
        }
    });
}

std::string DateText(double time, std::string_view pattern) { return Write(time, pattern, gmtime_r); }
std::string LocalDateText(double time, std::string_view pattern) { return Write(time, pattern, localtime_r); }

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
    if (DateText(seconds, WRITTEN) != whole)  // the 30th of February, for example
        return std::nullopt;
    if (decimals.empty())
        return seconds;
    const size_t digits = decimals.size() - 1;
    int64_t fraction = 0;
    if (decimals[0] != '.' || digits < 1 || digits > 9 ||
        std::from_chars(decimals.data() + 1, decimals.data() + decimals.size(), fraction).ptr !=
            decimals.data() + decimals.size() ||
        fraction < 0)
        return std::nullopt;
    return seconds + double(fraction) / std::pow(10., digits);
}

std::string SpanText(double seconds, std::string_view pattern) {
    int64_t hundredths = ToLong(std::floor(std::fabs(seconds) * 100 + 1e-4));
    int64_t whole = hundredths / 100;
    return Fill(pattern, [&](char letter, size_t count) -> std::string {
        switch (letter) {
        case 'd': return Padded(whole / 86400, count);
        case 'h': return Padded(whole / 3600 % 24, count);
        case 'm': return Padded(whole / 60 % 60, count);
        case 's': return Padded(whole % 60, count);
        case 'f': return Padded(hundredths % 100, 2);
        default: return {};
        }
    });
}
