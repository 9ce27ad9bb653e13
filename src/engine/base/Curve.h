#pragma once
#include "engine/base/Color.h"
#include <vector>

/// A value over time: cubic pieces between keys, flat outside them. A tangent of infinity holds a key's value until the next.
struct Curve {
    struct Key {
        float Time = 0, Value = 0, In = 0, Out = 0;
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> Keys;

    bool operator==(const Curve&) const = default;
    float Evaluate(float time) const;
    /// Runs straight from key to key.
    void Straighten();

    static Curve Constant(float value) { return {{{0, value, 0, 0}}}; }
    static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
    static Curve EaseInOut(float fromTime, float fromValue, float toTime, float toValue);
};

/// Colours over 0 to 1, mixed evenly between keys.
struct Gradient {
    struct Key {
        float Time = 0;
        Color Value;
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> Keys;

    bool operator==(const Gradient&) const = default;
    Color Evaluate(float time) const;
};
