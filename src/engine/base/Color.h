#pragma once
#include "engine/base/Math.h"
#include <string>
#include <string_view>

/// Four numbers from 0 to 1, as written on the screen (not linear).
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    bool operator==(const Color&) const = default;
    Vec4 ToVec4() const { return {r, g, b, a}; }

    /// "#RGB", "#RGBA", "#RRGGBB" or "#RRGGBBAA". False, and `color` untouched, for anything else.
    static bool Parse(std::string_view text, Color& color);
    /// "#RRGGBB", or "#RRGGBBAA" when it is see-through.
    std::string ToText() const;
};

Color Mix(const Color& from, const Color& to, float share);
