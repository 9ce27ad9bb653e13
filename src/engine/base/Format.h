#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

// Numbers as the game writes them, in one fixed English form whatever the device speaks: "1,234.5", "50%".

/// A value that a text can hold.
class FormatValue {
public:
    FormatValue(std::string_view text)
        : _kind(Kind::Text)
        , _text(text) {}
    FormatValue(const std::string& text)
        : FormatValue(std::string_view(text)) {}
    FormatValue(const char* text)
        : FormatValue(std::string_view(text ? text : "")) {}
    FormatValue(bool value)
        : FormatValue(std::string_view(value ? "True" : "False")) {}
    FormatValue(float value)
        : _kind(Kind::Float)
        , _number(double(value)) {}
    FormatValue(double value)
        : _kind(Kind::Double)
        , _number(value) {}
    template <class T>
        requires(std::is_integral_v<T> || std::is_enum_v<T>)
    FormatValue(T value)
        : _kind(Kind::Integer)
        , _integer(int64_t(value)) {}

    /// `pattern`: none, "N0", "F2", "P0", "D2", or one of 0 # , . % like "#,0" and "0.#". Halves round away from zero, as seen in
    /// decimal: 12.35f by "0.#" is 12.4. What is no pattern counts as none.
    std::string ToText(std::string_view pattern) const;

private:
    enum class Kind { Text, Integer, Float, Double };

    std::string DefaultText() const;

    Kind _kind;
    std::string_view _text;
    int64_t _integer = 0;
    double _number = 0;
};

/// Puts the values in the places "{0}", "{1:N0}" and "{2,8:F2}", the last one 8 characters wide (-8: filled up on the right).
/// "{{" and "}}" are braces; a place without a value, and a brace that begins no place, stay as written.
std::string FormatText(std::string_view format, std::initializer_list<FormatValue> values);
template <class... Values> std::string Format(std::string_view format, const Values&... values) {
    return FormatText(format, {FormatValue(values)...});
}

/// One number by one pattern.
template <class Number> std::string NumberText(Number value, std::string_view pattern = {}) {
    return FormatValue(value).ToText(pattern);
}

/// "$" for "USD". Empty for a currency that isn't known.
std::string_view CurrencySymbol(std::string_view isoCode);
