/*
 * Evaluates a Catmull-Rom curve through the positions of child objects, and finds the place
 * nearest to a point by walking that curve in straight steps.
 */
#include "engine/cameras/SmoothPath.h"
#include <algorithm>

FIELDS(SmoothPath)

Vec3 SmoothPath::EvaluatePosition(float place) const {
    if (Segments() < 0)
        return Owner().Position();
    place = std::clamp(place, 0.f, float(Segments()));
    auto waypoint = [&](int step) {
        // Before the first child and after the last one the end child is used again, so that four
        // points can be blended there too.
        return Owner().Children()[size_t(std::clamp(int(place) + step, 0, Segments()))]->Position();
    };
    const Vec3 a = waypoint(-1), b = waypoint(0), c = waypoint(1), d = waypoint(2);
    const float t = place - std::floor(place);
    return b + 0.5f * t * (c - a + t * (2.f * a - 5.f * b + 4.f * c - d + t * (3.f * (b - c) + d - a)));  // Catmull-Rom
}

/// Between its steps the curve is taken to be straight.
float SmoothPath::FindClosestPoint(Vec3 point, int stepsPerSegment) const {
    float best = 0, bestDistance = std::numeric_limits<float>::max();
    Vec3 from = EvaluatePosition(0);
    for (int step = 0; step < Segments() * stepsPerSegment; step++) {
        const Vec3 to = EvaluatePosition(float(step + 1) / float(stepsPerSegment)), way = to - from;
        // The least divisor keeps two samples that coincide from dividing by zero.
        const float share = std::clamp(glm::dot(point - from, way) / std::max(glm::dot(way, way), 1e-12f), 0.f, 1.f);
        if (const float distance = glm::distance(point, from + way * share); distance < bestDistance) {
            bestDistance = distance;
            // Step 5 with share 0.5, at 10 steps per segment, is place 0.55.
            best = (float(step) + share) / float(stepsPerSegment);
        }
        from = to;
    }
    return best;
}
