#pragma once
#include "engine/base/Math.h"
#include <vector>

/// Geometry of the ground plane, for ability areas and movement: 2D points are (x, z) of the world.
namespace MathUtility {

/// Signed angle at B from A to C, in radians.
float GetAngle(Vec3 A, Vec3 B, Vec3 C);
/// On the whole line, also beyond the two points.
Vec3 GetClosestPointOnLine(Vec3 linePointA, Vec3 linePointB, Vec3 point);
/// `direction` is 1 long. Behind the origin the distance to the origin counts.
float DistanceToRay(Vec3 origin, Vec3 direction, Vec3 point);

// These answer how many intersections there are; those that aren't there are not-a-number.
int FindCircleCircleIntersections(float cx0, float cy0, float radius0, float cx1, float cy1, float radius1, Vec2& intersection1,
                                  Vec2& intersection2);
/// Of the whole line through the two points.
int FindLineCircleIntersections(float cx, float cy, float radius, Vec2 point1, Vec2 point2, Vec2& intersection1,
                                Vec2& intersection2);

/// Where the tangents from a point touch the circle. From inside there are none: false, and both are (-1, -1).
bool FindTangents(Vec2 center, float radius, Vec2 external_point, Vec2& pt1, Vec2& pt2);
std::vector<Vec2> FindCircleSegmentIntersections(float radius, Vec2 pos, Vec2 pt1, Vec2 pt2, bool segment_only);
/// Of the ellipse that fills a rectangle from `corner` on.
std::vector<Vec2> FindEllipseSegmentIntersections(Vec2 corner, Vec2 size, Vec2 pt1, Vec2 pt2, bool segment_only);

/// How far t is from low to high, within 0 and 1.
float Remap01(float low, float high, float t);

/// By `step` at most, and no further than to the target.
template <class V> V MoveTowards(V from, V to, float step) {
    return glm::distance(from, to) <= step ? to : from + Normalized(to - from) * step;
}
/// One step of a spring that is most of the way there after `smoothTime`, and never swings beyond.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float seconds);

}  // namespace MathUtility
