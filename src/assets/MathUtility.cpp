/*
 * Solves small problems of angles, distances and intersections in closed form. The tangent search
 * rests on the circle-circle search and the circle-segment search on the ellipse one, so a change
 * to either base reaches both. Nothing is kept between calls: the velocity of SmoothDamp lives
 * with its caller, who must pass the same variable at each step.
 */
#include "assets/MathUtility.h"
#include <algorithm>

static const Vec2 NOWHERE{std::numeric_limits<float>::quiet_NaN()};

float MathUtility::GetAngle(Vec3 A, Vec3 B, Vec3 C) {
    Vec3 a = A - B, c = C - B;
    float lengths = std::sqrt(glm::dot(a, a) * glm::dot(c, c));
    // If A or C lies on B there is no angle, and 0 is answered instead of dividing by zero.
    if (lengths < 1e-15f)
        return 0;
    // Rounding can push the cosine a little past 1, where acos would give not-a-number.
    float angle = std::acos(std::clamp(glm::dot(a, c) / lengths, -1.0f, 1.0f));
    // From +x to +z the cross product has y = -1, so that quarter turn comes out as -pi/2.
    return glm::cross(a, c).y < 0 ? -angle : angle;
}

Vec3 MathUtility::GetClosestPointOnLine(Vec3 linePointA, Vec3 linePointB, Vec3 point) {
    Vec3 line = linePointB - linePointA;
    float square = glm::dot(line, line);
    return square > 0 ? linePointA + line * (glm::dot(point - linePointA, line) / square) : linePointA;
}

float MathUtility::DistanceToRay(Vec3 origin, Vec3 direction, Vec3 point) {
    Vec3 away = point - origin;
    // The cross product is as long as the distance to the line only because the direction is 1
    // long.
    return glm::dot(away, direction) < 0 ? glm::length(away) : glm::length(glm::cross(direction, away));
}

int MathUtility::FindCircleCircleIntersections(float cx0, float cy0, float radius0, float cx1, float cy1, float radius1,
                                               Vec2& intersection1, Vec2& intersection2) {
    intersection1 = intersection2 = NOWHERE;
    float distance = std::sqrt((cx0 - cx1) * (cx0 - cx1) + (cy0 - cy1) * (cy0 - cy1));
    // Too far apart, one inside the other, or with the same centre, which would also divide by
    // zero below.
    if (distance > radius0 + radius1 || distance < std::abs(radius0 - radius1) || distance == 0)
        return 0;
    double d = distance, r0 = radius0, r1 = radius1;
    // How far from the first centre the line through both intersections crosses; h is how far they
    // lie from there. Radii 5 and 5 with centres (0, 0) and (6, 0) give a = 3 and h = 4, so the
    // points are (3, -4) and (3, 4).
    double a = (d * d + r0 * r0 - r1 * r1) / (2 * d);
    double h = std::sqrt(std::max(0.0, r0 * r0 - a * a));  // circles that touch may come out a little below 0
    double x = cx0 + a * (cx1 - cx0) / d, y = cy0 + a * (cy1 - cy0) / d;
    double aside = h * (cy1 - cy0) / d, along = h * (cx1 - cx0) / d;
    intersection1 = Vec2(x + aside, y - along);
    intersection2 = Vec2(x - aside, y + along);
    return distance == radius0 + radius1 ? 1 : 2;
}

int MathUtility::FindLineCircleIntersections(float cx, float cy, float radius, Vec2 point1, Vec2 point2, Vec2& intersection1,
                                             Vec2& intersection2) {
    intersection1 = intersection2 = NOWHERE;
    Vec2 d = point2 - point1, from = point1 - Vec2(cx, cy);
    float A = glm::dot(d, d), B = 2 * glm::dot(d, from), C = glm::dot(from, from) - radius * radius;
    float det = B * B - 4 * A * C;
    // Two points that coincide make no line. The negated test also turns away a det that is
    // not-a-number.
    if (A <= 0.0000001f || !(det >= 0))
        return 0;
    if (det == 0) {
        intersection1 = point1 + d * (-B / (2 * A));
        return 1;
    }
    // The larger root comes first, so intersection1 is the one further along from point1 to
    // point2.
    intersection1 = point1 + d * ((-B + std::sqrt(det)) / (2 * A));
    intersection2 = point1 + d * ((-B - std::sqrt(det)) / (2 * A));
    return 2;
}

bool MathUtility::FindTangents(Vec2 center, float radius, Vec2 external_point, Vec2& pt1, Vec2& pt2) {
    Vec2 away = external_point - center;
    float square = glm::dot(away, away);
    if (square < radius * radius) {
        pt1 = pt2 = Vec2(-1);
        return false;
    }
    // Tangent and radius meet at a right angle, so the touching points also lie on a circle around
    // the outer point. Radius 3 at a distance of 5 gives that circle a radius of 4.
    FindCircleCircleIntersections(center.x, center.y, radius, external_point.x, external_point.y,
                                  std::sqrt(square - radius * radius), pt1, pt2);
    return true;
}

std::vector<Vec2> MathUtility::FindCircleSegmentIntersections(float radius, Vec2 pos, Vec2 pt1, Vec2 pt2, bool segment_only) {
    return FindEllipseSegmentIntersections(pos - radius, Vec2(2 * radius), pt1, pt2, segment_only);
}

std::vector<Vec2> MathUtility::FindEllipseSegmentIntersections(Vec2 corner, Vec2 size, Vec2 pt1, Vec2 pt2, bool segment_only) {
    if (size.x == 0 || size.y == 0 || pt1 == pt2)
        return {};
    Vec2 center = corner + size / 2.0f, half = glm::abs(size) / 2.0f;
    Vec2 from = (pt1 - center) / half, way = (pt2 - pt1) / half;  // the ellipse is a circle of radius 1 now
    float A = glm::dot(way, way), B = 2 * glm::dot(from, way), C = glm::dot(from, from) - 1;
    float disc = B * B - 4 * A * C;
    std::vector<float> times;
    if (disc == 0)
        times = {-B / (2 * A)};
    else if (disc > 0)
        times = {(-B + std::sqrt(disc)) / (2 * A), (-B - std::sqrt(disc)) / (2 * A)};
    std::vector<Vec2> points;
    // Scaling doesn't change t, so roots found on the unit circle hold on the unscaled segment,
    // where 0 is pt1 and 1 is pt2.
    for (float t : times)
        if (!segment_only || (t >= 0 && t <= 1))
            points.push_back(pt1 + (pt2 - pt1) * t);
    return points;
}

float MathUtility::Remap01(float low, float high, float t) {
    if (t <= low)
        return 0;
    // With low equal to high one of the two comparisons answers first, so nothing is divided by
    // zero.
    return t >= high ? 1 : (t - low) / (high - low);
}

float MathUtility::SmoothDamp(float current, float target, float& velocity, float smoothTime, float seconds) {
    const float stiffness = 2 / smoothTime, left = current - target;
    // The exact solution of a critically damped spring, so frames of different length follow the
    // same curve. From rest, after smoothTime, 3 * exp(-2) or about 41% of the way is left.
    const float push = (velocity + stiffness * left) * seconds, fade = std::exp(-stiffness * seconds);
    const float next = (left + push) * fade;
    velocity = (velocity - stiffness * push) * fade;
    // A changed sign means that the step went past the target, so it stops there and drops its
    // speed.
    if (next * left > 0)
        return target + next;
    velocity = 0;
    return target;
}
