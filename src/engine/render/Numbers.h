#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Element.h"
#include <array>
#include <string_view>

/// The numbers of an attribute, such as at="0 1.5 -2".
struct Numbers {
    static constexpr int MOST = 8;
    std::array<float, MOST> Values{};
    int Count = 0;

    /// False for anything but numbers with blanks between them.
    static bool Parse(std::string_view text, Numbers& numbers);

    float operator[](int i) const { return Values[size_t(i)]; }
    Vec3 ToVec3() const { return {Values[0], Values[1], Values[2]}; }
};

/// What the element says under that name, between `least` and `most` numbers, or Count 0 when it says nothing.
Numbers ReadNumbers(const Element& element, std::string_view attribute, int least = 1, int most = 1);
float ReadNumber(const Element& element, std::string_view attribute, float otherwise);
bool ReadYes(const Element& element, std::string_view attribute);
