#pragma once
#include "assets/MathUtility.h"
#include "engine/scene/Object.h"

// A world position and its place on the ground.
inline Vec3 x0z(Vec3 v) { return {v.x, 0, v.z}; }
inline Vec2 xz(Vec3 v) { return {v.x, v.z}; }

/// `angles` in degrees: about z first, then x, then y.
inline Vec3 RotatePointAroundPivot(Vec3 point, Vec3 pivot, Vec3 angles) { return Turned(angles) * (point - pivot) + pivot; }

namespace VectorUtility {

/// `epsilon` is held against the square of the distance.
template <class V> bool Approximately(V a, V b, float epsilon) { return glm::dot(a - b, a - b) < epsilon; }

inline Vec2 Remap01(float low, float high, Vec2 v) {
    return {MathUtility::Remap01(low, high, v.x), MathUtility::Remap01(low, high, v.y)};
}

/// Both numbers, 0 to 1, in one: 12 bits each.
inline float EncodeXYToSingle(Vec2 v) { return float(ToInt(std::floor(v.x * 4095)) + ToInt(std::floor(v.y * 4095)) * 4096); }

}  // namespace VectorUtility
