#pragma once
#include <optional>
#include <string>
#include <string_view>

// Dates in the same fixed English form as numbers. A pattern is made of runs of letters: yyyy yy, MMMM (December) MMM MM M,
// dd d, HH H, mm m, ss s, ff (hundredths). All else stays as written.

inline constexpr std::string_view SHORT_DATE = "MM/dd/yyyy", SHORT_TIME = "HH:mm";

/// `time`: seconds since 1970, UTC. Before the year 1 and after 9999 it is those years' end.
std::string DateText(double time, std::string_view pattern);
/// The same moment by the device's clock on the wall.
std::string LocalDateText(double time, std::string_view pattern);

/// The moment of a text like "2031-05-17T20:15:00.123456789Z", with none to nine decimals. Nothing for any other text.
std::optional<double> ReadDate(std::string_view text);
