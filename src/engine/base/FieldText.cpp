/*
 * Reads the text of a template into a field, by the kind of its type. An empty result means
 * success; anything else is a message that says what is wrong with the text. Lists, maps and
 * optionals make their element first and then call ReadFieldText on it, so that nested types need
 * no code of their own. After a failure a list, map, curve or vector may hold what was read before
 * the bad word.
 */
#include "engine/base/FieldText.h"
#include "engine/base/Curve.h"
#include "engine/base/Words.h"
#include <charconv>

template <class T> static std::string ReadNumber(void* value, std::string_view text) {
    T number{};
    // from_chars stops at the first character that doesn't fit, so "12px" is found out by `end`
    // alone. The field is written only after both tests.
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        return "\"" + std::string(text) + "\" is not a number that fits";
    *static_cast<T*>(value) = number;
    return {};
}

/// As a clip's keys are written: "0:1 0.5:2".
static std::string ReadCurve(Curve& curve, std::string_view text) {
    curve.Keys.clear();
    for (std::string_view word; !(word = NextWord(text)).empty();) {
        const size_t colon = word.find(':');
        Curve::Key key;
        if (colon == std::string_view::npos || !ReadNumber<float>(&key.Time, word.substr(0, colon)).empty() ||
            !ReadNumber<float>(&key.Value, word.substr(colon + 1)).empty())
            return "\"" + std::string(word) + "\" should be a time, a colon and a value";
        // Curve::Evaluate relies on rising times. The tangents stay 0, so the curve runs flat
        // through each key unless it is straightened afterwards.
        if (!curve.Keys.empty() && key.Time <= curve.Keys.back().Time)
            return "\"" + std::string(word) + "\" is no later than the key before it";
        curve.Keys.push_back(key);
    }
    return {};
}

std::string ReadFieldText(const Type& type, void* value, std::string_view text) {
    switch (type.kind) {
    case Kind::Bool:
        if (text != "yes" && text != "no")
            return "\"" + std::string(text) + "\" should be yes or no";
        *static_cast<bool*>(value) = text == "yes";
        return {};
    case Kind::Int: return ReadNumber<int>(value, text);
    case Kind::Long: return ReadNumber<int64_t>(value, text);
    case Kind::Float: return ReadNumber<float>(value, text);
    case Kind::Double: return ReadNumber<double>(value, text);
    case Kind::String: *static_cast<std::string*>(value) = text; return {};
    case Kind::Reference: *static_cast<std::string*>(value) = text; return {};
    case Kind::Asset: static_cast<AssetReference*>(value)->Path = text; return {};
    case Kind::Enum: {
        const int* number = type.names().ValueOf(text);
        if (!number)
            return "there is no " + std::string(text);
        *static_cast<int*>(value) = *number;
        return {};
    }
    case Kind::Color:
        return Color::Parse(text, *static_cast<Color*>(value)) ? "" : "\"" + std::string(text) + "\" is not a colour";
    case Kind::Vector:
        // Text that runs out gives an empty word, which is no number: with 3 parts, "1 2" fails at
        // the third, and "1 2 3 4" is caught below.
        for (int i = 0; i < type.parts; i++)
            if (auto wrong = ReadNumber<float>(static_cast<float*>(value) + i, NextWord(text)); !wrong.empty())
                return wrong;
        return NextWord(text).empty() ? "" : "too many numbers";
    case Kind::Curve: return ReadCurve(*static_cast<Curve*>(value), text);
    case Kind::List:
        type.clear(value);
        // Each element gets a single word, so a vector of several parts can't be read here.
        for (std::string_view word; !(word = NextWord(text)).empty();)
            if (auto wrong = ReadFieldText(*type.element, type.emplace(value, nullptr), word); !wrong.empty())
                return wrong;
        return {};
    case Kind::Map: {
        // An enum is stored as an int, so `number` can take either key.
        bool byNumber = type.key->kind == Kind::Int || type.key->kind == Kind::Enum;
        if (!byNumber && type.key->kind != Kind::String)
            return "only maps from numbers and words can be written in a template";
        type.clear(value);
        for (std::string_view word; !(word = NextWord(text)).empty();) {
            // The first colon divides: "a:b:c" is key "a" and value "b:c". Without one the value
            // is empty, which suits a string but is no number.
            size_t colon = word.find(':');
            int number = 0;
            std::string name;
            void* key = byNumber ? static_cast<void*>(&number) : &name;
            auto wrong = ReadFieldText(*type.key, key, word.substr(0, colon));
            if (wrong.empty())
                wrong = ReadFieldText(*type.element, type.emplace(value, key),
                                      colon == std::string_view::npos ? "" : word.substr(colon + 1));
            if (!wrong.empty())
                return wrong;
        }
        return {};
    }
    case Kind::Optional: return ReadFieldText(*type.element, type.emplace(value, nullptr), text);
    default: return "this field can't be written in a template";
    }
}
