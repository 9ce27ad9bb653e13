/*
 * Geometry over the navigation mesh for units that walk, spread out or look for a place.
 * GetAvoidanceVector adds up one AwayFrom per overlapped neighbour, and the circle and clamping
 * functions pull wished-for points back to walkable ground. No state is kept here apart from the
 * shared random generator behind the random directions and places.
 */
#include "combat/movement/NavMeshUtility.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Ground.h"
#include "engine/navigation/NavMesh.h"
#include "services/DebugMember.h"

DEBUG_MEMBER(NavMeshUtility::CrashTheGame, DebugButtonAttribute("Debug/Navmesh Raycast Crash"))

namespace NavMeshUtility {

static float RandomSigned() { return float(Random::Default().NextDouble()) * 2 - 1; }

// Units of one side always keep apart; those of opposite sides only if both have
// CharacterClassData.
static bool KeepApart(const Unit& a, const Unit& b) {
    return a.PlayerControlled == b.PlayerControlled || (a.CharacterClassData && b.CharacterClassData);
}

std::optional<Vec3> GetAvoidanceVector(const Unit& unit, UnitManager& unitManager, Vec3 unitPos,
                                       std::vector<Ref<Unit>>* avoidingUnits) {
    // An empty `sum` means nobody overlaps, while a zero one means that the pushes cancel out.
    // `aside` lives for the whole loop, so several neighbours on the very same spot push in one
    // random direction instead of against each other.
    std::optional<Vec3> sum, aside;
    for (Unit* other : unitManager.Units()) {
        if (other == &unit || !KeepApart(unit, *other) || !other->InRange(unitPos, unit.Radius()) || !other->IsAlive())
            continue;
        if (avoidingUnits)
            avoidingUnits->emplace_back(other);
        sum = sum.value_or(Vec3(0)) + AwayFrom(other->Position(), unitPos, unit.Radius(), aside);
    }
    return sum;
}

Vec3 AwayFrom(Vec3 center, Vec3 point, float radius, std::optional<Vec3>& aside) {
    if (FlatDirection(center, point) != Vec3(0))
        return Flat(point - center);
    if (!aside)
        aside = GetRandomXZDirection() * radius;
    return *aside;
}

Vec3 GetRandomXZDirection() { return TurnedAboutUp({0, 0, 1}, 180 * RandomSigned()); }

Vec3 RandomNavmeshLocation(float radius) {
    Vec3 inSphere;
    // Draws again until the point falls inside the unit sphere, since taking the whole cube would
    // favour its corners.
    do
        inSphere = Vec3{RandomSigned(), RandomSigned(), RandomSigned()};
    while (glm::dot(inSphere, inSphere) > 1);
    return NavMesh::SamplePosition(inSphere * radius, NavMesh::ANY_DISTANCE).value_or(Vec3(0));
}

Vec3 FastClampToNavmesh(Vec3 point) { return NavMesh::SamplePosition(point, 10).value_or(point); }

// Clears the float noise of sine and cosine: at 90 degrees the cosine is not quite 0, but comes
// out as 0 here.
static float ToMillimetres(float metres) { return float(std::nearbyint(double(metres) * 1000) / 1000); }

CirclePoint GetClampedPointOnCircle(Vec3 center, float radius, float angleDegrees, float centerRadius) {
    const std::optional<Vec3> ground = NavMesh::SamplePosition(center, radius);
    if (!ground)
        return {center, false};
    const float angle = glm::radians(angleDegrees);
    Vec3 start = AtHeight(center, ground->y);
    const Vec3 point = start + Vec3(ToMillimetres(std::cos(angle) * radius), 0, ToMillimetres(std::sin(angle) * radius));
    if (centerRadius > 0) {
        // Looks from the rim of the body in the middle back to its centre. If the ground breaks
        // off between them, the outward ray starts at that break. If it doesn't, the ground found
        // may lie at most 0.1 to the side (0.01 squared), or the point is returned as a failure.
        const NavMesh::RayHit back = NavMesh::Raycast(start + FlatDirection(center, point) * centerRadius, start);
        if (back.Blocked)
            start = back.Position;
        else if (FlatDistanceSquared(*ground, center) > 0.01f)
            return {point, false};
    }
    return {NavMesh::Raycast(start, point).Position, true};
}

// Circles that just touch don't overlap: radii of 0.5 and 0.5 at a distance of 1 give false.
bool AreOverlapping(const ITargetable& a, Vec3 pos, float radius) {
    return FlatDistance(a.Position(), pos) < a.Radius() + radius;
}
bool AreOverlapping(const ITargetable& a, const ITargetable& b) { return AreOverlapping(a, b.Position(), b.Radius()); }

void CrashTheGame() { std::abort(); }

}  // namespace NavMeshUtility
