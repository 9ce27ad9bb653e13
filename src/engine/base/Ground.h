#pragma once
#include "engine/base/Math.h"

// Measuring and turning on the ground, where height doesn't count.

inline Vec3 Flat(Vec3 v) { return {v.x, 0, v.z}; }
inline Vec3 AtHeight(Vec3 v, float y) { return {v.x, y, v.z}; }
inline float FlatDistanceSquared(Vec3 a, Vec3 b) { return (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z); }
inline float FlatDistance(Vec3 a, Vec3 b) { return std::sqrt(FlatDistanceSquared(a, b)); }
/// Zero where one stands above the other.
inline Vec3 FlatDirection(Vec3 from, Vec3 to) { return Normalized(Flat(to - from)); }

/// Upright, and looking that way. Straight up or down looks forward.
inline Quat Facing(Vec3 way) { return glm::angleAxis(std::atan2(way.x, way.z + 0.f), Vec3(0, 1, 0)); }
/// Which way it points on the ground; along z if it doesn't.
inline Vec3 FlatForward(Vec3 forward) {
    const Vec3 flat = Normalized(Flat(forward));
    return flat == Vec3(0) ? Vec3(0, 0, 1) : flat;
}

/// From 0 to 180, in space. 0 if either is zero.
inline float AngleBetween(Vec3 a, Vec3 b) {
    return glm::degrees(std::atan2(glm::length(glm::cross(a, b)), glm::dot(a, b) + 0.f));
}

/// Seen from above, clockwise.
inline Vec3 TurnedAboutUp(Vec3 v, float degrees) {
    const float sine = std::sin(glm::radians(degrees)), cosine = std::cos(glm::radians(degrees));
    return {v.x * cosine + v.z * sine, v.y, v.z * cosine - v.x * sine};
}

/// Turned the shortest way by which z comes to point along `forward`; backwards, about y. By zero it stays.
inline Vec3 TurnedLike(Vec3 v, Vec3 forward) {
    const Vec3 to = Normalized(forward);
    const float aside = to.x * to.x + to.y * to.y, along = v.x * to.x + v.y * to.y;
    if (aside < 1e-8f)
        return to.z < 0 ? Vec3(-v.x, v.y, -v.z) : v;
    const float shift = v.z - along * (1 - to.z) / aside;
    return {v.x + to.x * shift, v.y + to.y * shift, v.z * to.z - along};
}

/// A flat direction, turned by at most so many degrees. Towards zero it stays.
inline Vec3 TurnedTowards(Vec3 from, Vec3 to, float maxDegrees) {
    from = Normalized(Flat(from));
    to = Normalized(Flat(to));
    if (to == Vec3(0))
        return from;
    if (AngleBetween(from, to) <= maxDegrees)
        return to;
    return TurnedAboutUp(from, glm::cross(from, to).y < 0 ? -maxDegrees : maxDegrees);
}
