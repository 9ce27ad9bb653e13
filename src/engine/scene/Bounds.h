#pragma once
#include "engine/base/Math.h"

/// A box along the axes.
struct Bounds {
    Vec3 Low{0}, High{0};

    Vec3 Center() const { return (Low + High) / 2.f; }
    Vec3 Size() const { return High - Low; }
    void Add(const Bounds& other) {
        Low = glm::min(Low, other.Low);
        High = glm::max(High, other.High);
    }
    bool Touches(const Bounds& other) const {
        return glm::all(glm::lessThanEqual(glm::max(Low, other.Low), glm::min(High, other.High)));
    }

    /// Of a box that was moved and turned.
    static Bounds Of(Vec3 low, Vec3 high, const Mat4& place) {
        Vec3 middle(place * Vec4((low + high) / 2.f, 1)), half = (high - low) / 2.f, reach(0);
        for (int axis = 0; axis < 3; axis++)
            reach += glm::abs(Vec3(place[axis])) * half[axis];
        return {middle - reach, middle + reach};
    }
};
