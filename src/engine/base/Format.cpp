/*
 * Turns values into text by short patterns, and puts such texts into the places of a format
 * string. FormatText finds each place between braces and asks ToText for its value. ToText tries
 * the pattern as a standard one, then as a custom one, and both fill the same Pattern. The number
 * becomes a Decimal, a row of digits with the position of its point, which Write rounds, groups
 * and puts between the pattern's literal parts. Rounding thus works on decimal digits, not on
 * binary fractions.
 */
#include "engine/base/Format.h"
#include "engine/base/Sign.h"
#include <algorithm>
#include <charconv>
#include <cinttypes>
#include <cmath>
#include <cstdio>

namespace {

constexpr int FLOAT_DIGITS = 7, DOUBLE_DIGITS = 15;
// Caps the width of a place, so that a number in a format string can't ask for an endless run of
// spaces.
constexpr size_t WIDEST_PLACE = 200;

/// A number as its decimal digits: 0.digits x 10^point.
struct Decimal {
    bool negative = false;
    std::string digits;
    // 12.35 has the digits "1235" and point 2; 0.05 has the digit "5" and point -1.
    int point = 0;

    explicit Decimal(int64_t value)
        : negative(value < 0)
        , digits(std::to_string(value)) {
        // Cuts off the minus that to_string wrote: `negative` counts as one character or none.
        digits.erase(0, negative);
        point = int(digits.size());
    }
    /// More digits than the type can promise are noise, which would turn 12.35 into 12.349998. Those before the point all count.
    Decimal(double value, int precise)
        : negative(std::signbit(value)) {
        // Room for the largest double, whose 309 digits are all printed because they stand before
        // the point.
        char text[400];
        // A second pass is needed only if more digits stand before the point than were asked for:
        // 123456789 with 7 gives point 9, so it is printed again with 9.
        for (int count = precise;; count = point) {
            int length = std::snprintf(text, sizeof text, "%.*e", count - 1, std::fabs(value));
            char* exponent = std::find(text, text + length, 'e');
            digits.assign(text, exponent);
            std::erase(digits, '.');
            point = std::atoi(exponent + 1) + 1;
            if (point <= count)
                break;
        }
    }

    // Looks at the first digit that is dropped. 12.35 to one place keeps 3 digits, sees the 5 and
    // becomes "124"; 9.99 carries through both nines, becomes "100" and moves its point to 2.
    void RoundTo(int places) {
        int kept = point + places;
        if (kept >= int(digits.size()))
            return;
        // With `kept` below 0 the number is too small to round up, and no digits remain, which
        // IsZero takes for zero.
        bool up = kept >= 0 && digits[size_t(kept)] >= '5';
        digits.resize(size_t(std::max(kept, 0)));
        if (!up)
            return;
        size_t i = digits.size();
        while (i > 0 && digits[i - 1] == '9')
            digits[--i] = '0';
        if (i > 0)
            digits[i - 1]++;
        else {
            digits.insert(digits.begin(), '1');
            point++;
        }
    }
    bool IsZero() const { return digits.find_first_not_of('0') == std::string::npos; }
    /// The digit before 10^place; zeros go on at both ends.
    char At(int place) const {
        int i = point - 1 - place;
        return i >= 0 && i < int(digits.size()) ? digits[size_t(i)] : '0';
    }
};

struct Pattern {
    int whole = 1, least = 0, most = 0;  // digits before the point, and behind it
    bool grouped = false, percent = false, hexadecimal = false;
    std::string_view before, after;
};

// Takes a letter and at most two digits. Without digits `places` stays -1, which means 2 for N, P
// and F, and 1 for D and X.
bool ReadStandard(std::string_view text, Pattern& pattern) {
    if (text.empty() || text.size() > 3)
        return false;
    int places = -1;
    if (text.size() > 1 && std::from_chars(text.data() + 1, text.data() + text.size(), places).ptr != text.data() + text.size())
        return false;
    if (text.size() > 1 && places < 0)
        return false;
    if (text[0] == 'X') {
        pattern.whole = std::max(places, 1);
        return pattern.hexadecimal = true;
    }
    // Clearing this bit makes a small letter a capital, so "n0" works like "N0". X was compared
    // before this and has to be a capital.
    switch (text[0] & ~0x20) {
    case 'D': pattern.whole = std::max(places, 1); return true;
    case 'N': pattern.grouped = true; break;
    case 'P':
        pattern.percent = pattern.grouped = true;
        pattern.after = "%";
        break;
    case 'F': break;
    default: return false;
    }
    pattern.least = pattern.most = places < 0 ? 2 : places;
    return true;
}

// What stands before the first and after the last 0 or # is literal text; the signs between are
// counted. "#,0" gives whole 1 and grouped, "0.0#" gives least 1 and most 2.
bool ReadCustom(std::string_view text, Pattern& pattern) {
    size_t first = text.find_first_of("0#"), last = text.find_last_of("0#");
    if (first == std::string_view::npos)
        return false;
    // The point of ".00" belongs to the digits, not to the text before them.
    if (first > 0 && text[first - 1] == '.')
        first--;
    pattern.before = text.substr(0, first);
    pattern.after = text.substr(last + 1);
    pattern.percent = text.find('%') != std::string_view::npos;
    pattern.whole = 0;
    bool behindPoint = false;
    for (char c : text.substr(first, last + 1 - first)) {
        if (c == '.')
            behindPoint = true;
        else if (c == ',')
            pattern.grouped |= !behindPoint;
        else if (c != '0' && c != '#')
            return false;
        else if (behindPoint) {
            pattern.most++;
            if (c == '0')
                pattern.least = pattern.most;
        } else if (c == '0' || pattern.whole > 0)
            pattern.whole++;
    }
    return true;
}

std::string Write(Decimal number, const Pattern& pattern) {
    // Times 100 by moving the point, so that no digit changes: 0.5 becomes 50.
    if (pattern.percent)
        number.point += 2;
    number.RoundTo(pattern.most);

    std::string out;
    // Asked after rounding, so that -0.04 by "0.0" is written without a minus.
    if (number.negative && !number.IsZero())
        out += '-';
    out += pattern.before;
    // A zero has no whole digits of its own: the pattern alone decides whether a 0 is written.
    int whole = number.IsZero() ? 0 : number.point;
    for (int place = std::max(whole, pattern.whole) - 1; place >= 0; place--) {
        out += number.At(place);
        if (pattern.grouped && place > 0 && place % 3 == 0)
            out += ',';
    }
    int places = pattern.most;
    // Drops zeros from the end, down to `least`: by "0.##" 12.50 is "12.5", and 12 loses its point
    // too.
    while (places > pattern.least && number.At(-places) == '0')
        places--;
    if (places > 0)
        out += '.';
    for (int i = 1; i <= places; i++)
        out += number.At(-i);
    out += pattern.after;
    return out;
}

/// "X2": two digits at least.
std::string Hexadecimal(int64_t value, int digits) {
    char text[120];
    // A negative value is written as its 64 bits: -1 is sixteen times F.
    std::snprintf(text, sizeof text, "%0*" PRIX64, digits, uint64_t(value));
    return text;
}

struct Place {
    size_t index = 0;
    int width = 0;
    std::string_view pattern;
};

/// What stands between the braces: index[,width][:pattern].
bool ReadPlace(std::string_view text, Place& place) {
    const char* end = text.data() + text.size();
    auto [at, error] = std::from_chars(text.data(), end, place.index);
    if (error != std::errc())
        return false;
    if (at != end && *at == ',') {
        auto width = std::from_chars(at + 1, end, place.width);
        if (width.ec != std::errc())
            return false;
        at = width.ptr;
    }
    if (at != end && *at++ != ':')
        return false;
    place.pattern = {at, size_t(end - at)};
    return true;
}

void Append(std::string& out, const std::string& text, int width) {
    size_t length = Sign::Count(text);
    // Widened before abs, because the smallest int has no positive counterpart.
    size_t wanted = std::min(size_t(std::abs(int64_t(width))), WIDEST_PLACE);
    std::string fill(wanted > length ? wanted - length : 0, ' ');
    out += width < 0 ? text + fill : fill + text;
}

}  // namespace

std::string FormatValue::DefaultText() const {
    if (_kind == Kind::Integer)
        return std::to_string(_integer);
    char text[64];
    // Replaces a negative zero by a plain one, which would otherwise be written "-0".
    std::snprintf(text, sizeof text, "%.*G", _kind == Kind::Float ? FLOAT_DIGITS : DOUBLE_DIGITS, _number == 0 ? 0 : _number);
    return text;
}

std::string FormatValue::ToText(std::string_view pattern) const {
    if (_kind == Kind::Text)
        return std::string(_text);
    if (_kind != Kind::Integer && !std::isfinite(_number))
        return std::isnan(_number) ? "NaN" : _number < 0 ? "-Infinity" : "Infinity";
    Pattern read;
    // The custom attempt starts from a fresh Pattern, so nothing from the first one can remain in
    // it.
    if (!ReadStandard(pattern, read) && !ReadCustom(pattern, read = {}))
        return DefaultText();
    if (read.hexadecimal)
        return _kind == Kind::Integer ? Hexadecimal(_integer, read.whole) : DefaultText();
    return Write(
        _kind == Kind::Integer ? Decimal(_integer) : Decimal(_number, _kind == Kind::Float ? FLOAT_DIGITS : DOUBLE_DIGITS), read);
}

std::string FormatText(std::string_view format, std::initializer_list<FormatValue> values) {
    std::string out;
    out.reserve(format.size() + 16 * values.size());
    for (size_t i = 0; i < format.size(); i++) {
        char c = format[i];
        // Comes before the search for a place, so that "{{0}}" gives "{0}" and no value is put in.
        if ((c == '{' || c == '}') && i + 1 < format.size() && format[i + 1] == c) {
            out += c;
            i++;
            continue;
        }
        // Stops at either kind of brace: in "{a {0}" the first brace meets another opening one and
        // stays as text, while the second still begins a place.
        size_t end = c == '{' ? format.find_first_of("{}", i + 1) : std::string_view::npos;
        Place place;
        if (end != std::string_view::npos && format[end] == '}' && ReadPlace(format.substr(i + 1, end - i - 1), place) &&
            place.index < values.size()) {
            Append(out, (values.begin() + place.index)->ToText(place.pattern), place.width);
            i = end;
        } else
            out += c;
    }
    return out;
}

std::string_view CurrencySymbol(std::string_view isoCode) {
    // Where a store can charge.
    static constexpr std::pair<std::string_view, std::string_view> SYMBOLS[] = {
        {"AED", "د.إ."}, {"AUD", "$"},    {"BDT", "৳"},  {"BGN", "лв."},  {"BOB", "Bs"},   {"BRL", "R$"},   {"CAD", "$"},
        {"CHF", "CHF"},  {"CLP", "$"},    {"CNY", "¥"},  {"COP", "$"},    {"CRC", "₡"},    {"CZK", "Kč"},   {"DKK", "kr."},
        {"DZD", "د.ج."}, {"EGP", "ج.م."}, {"EUR", "€"},  {"GBP", "£"},    {"GEL", "₾"},    {"GHS", "GH₵"},  {"HKD", "HK$"},
        {"HUF", "Ft"},   {"IDR", "Rp"},   {"ILS", "₪"},  {"INR", "₹"},    {"IQD", "د.ع."}, {"JOD", "د.أ."}, {"JPY", "¥"},
        {"KES", "Ksh"},  {"KRW", "₩"},    {"KZT", "₸"},  {"LBP", "ل.ل."}, {"LKR", "රු."},   {"MAD", "د.م."}, {"MMK", "K"},
        {"MOP", "MOP$"}, {"MXN", "$"},    {"MYR", "RM"}, {"NGN", "₦"},    {"NOK", "kr"},   {"NZD", "$"},    {"PEN", "S/"},
        {"PHP", "₱"},    {"PKR", "Rs"},   {"PLN", "zł"}, {"PYG", "₲"},    {"QAR", "ر.ق."}, {"RON", "lei"},  {"RSD", "RSD"},
        {"RUB", "₽"},    {"SAR", "ر.س."}, {"SEK", "kr"}, {"SGD", "$"},    {"THB", "฿"},    {"TRY", "₺"},    {"TWD", "NT$"},
        {"TZS", "TSh"},  {"UAH", "₴"},    {"USD", "$"},  {"UYU", "$"},    {"VND", "₫"},    {"ZAR", "R"},
    };
    // Compares exactly, so the code has to be in capitals.
    auto found = std::find_if(std::begin(SYMBOLS), std::end(SYMBOLS), [&](auto& entry) { return entry.first == isoCode; });
    return found == std::end(SYMBOLS) ? std::string_view() : found->second;
}
