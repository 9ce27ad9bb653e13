#include "engine/base/Format.h"
#include <cstdio>

std::string FormatValue::ToText(std::string_view) const {
    char text[64];
    switch (_kind) {
    case Kind::Text: return std::string(_text);
    case Kind::Integer: return std::to_string(_integer);
    case Kind::Float: std::snprintf(text, sizeof text, "%.7g", _number); return text;
    case Kind::Double: std::snprintf(text, sizeof text, "%.15g", _number); return text;
    }
    return {};
}

std::string FormatText(std::string_view format, std::initializer_list<FormatValue> values) {
    std::string out;
    for (size_t i = 0; i < format.size(); i++) {
        size_t end = format[i] == '{' ? format.find('}', i) : std::string_view::npos;
        if (end == std::string_view::npos) {
            out += format[i];
            continue;
        }
        size_t index = size_t(format[i + 1] - '0');
        if (index < values.size())
            out += (values.begin() + index)->ToText({});
        i = end;
    }
    return out;
}
