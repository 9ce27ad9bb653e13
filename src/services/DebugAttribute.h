#pragma once
#include <string>
#include <vector>

enum class Key : int;

/// A member's place in the debug menu, by a path such as "Combat/Kill all enemies". A higher sort order comes first.
struct DebugAttribute {
    DebugAttribute(std::string path, int sortOrder = 0);
    virtual ~DebugAttribute() = default;

    std::string Path;
    int SortOrder;
    std::string Name, ParentPath;  // "Kill all enemies", "Root/Combat/"
};

struct DebugButtonAttribute : DebugAttribute {
    using DebugAttribute::DebugAttribute;
};

struct DebugToggleAttribute : DebugAttribute {
    using DebugAttribute::DebugAttribute;
};

template <class T> struct DebugSliderAttribute : DebugAttribute {
    DebugSliderAttribute(std::string path, T min, T max, int sortOrder = 0)
        : DebugAttribute(std::move(path), sortOrder)
        , Min(min)
        , Max(max) {}

    T Min, Max;
};
using DebugIntSliderAttribute = DebugSliderAttribute<int>;
using DebugFloatSliderAttribute = DebugSliderAttribute<float>;

/// Keys that, held together, call a function or flip a switch.
struct DebugKeyPressAttribute {
    DebugKeyPressAttribute(std::initializer_list<Key> keyCodes)
        : KeyCodes(keyCodes) {}

    std::vector<Key> KeyCodes;
};
