#pragma once
#define GLM_FORCE_LEFT_HANDED
#define GLM_FORCE_SILENT_WARNINGS
#include <cmath>
#include <cstdint>
#include <glm/ext/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <limits>

// Left-handed, y up, z forward; angles in degrees.
using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

/// Zero stays zero.
template <class V> V Normalized(V v) {
    float length = glm::length(v);
    return length > 1e-5f ? v / length : V(0);
}

/// Cuts the fraction off; what an int can't hold becomes its nearest end, not-a-number 0.
inline int ToInt(double value) {
    if (!(value == value))
        return 0;
    if (value >= double(std::numeric_limits<int>::max()))
        return std::numeric_limits<int>::max();
    return value <= double(std::numeric_limits<int>::min()) ? std::numeric_limits<int>::min() : int(value);
}

inline int64_t ToLong(double value) {
    if (!(value == value))
        return 0;
    if (value >= 9223372036854775807.0)
        return std::numeric_limits<int64_t>::max();
    return value <= -9223372036854775808.0 ? std::numeric_limits<int64_t>::min() : int64_t(value);
}

/// Stops at the ends of what an int can hold.
inline void AddSaturating(int& total, int64_t amount) { total = ToInt(double(total) + double(amount)); }

/// To the nearest whole number, halves to the even one.
inline int RoundToInt(double value) { return ToInt(std::nearbyint(value)); }
inline int64_t RoundToLong(double value) { return ToLong(std::nearbyint(value)); }
