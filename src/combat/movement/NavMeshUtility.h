#pragma once
#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include <optional>

class ITargetable;
class Unit;
class UnitManager;

/// What walking and choosing a place ask about the ground and who stands on it.
namespace NavMeshUtility {

/// Away from those whom the unit would overlap at `unitPos`, who are added to `avoidingUnits`. Nothing if there are none.
std::optional<Vec3> GetAvoidanceVector(const Unit& unit, UnitManager& unitManager, Vec3 unitPos,
                                       std::vector<Ref<Unit>>* avoidingUnits = nullptr);
/// Flat. In the very middle no way leads out, so one of that radius is drawn, and kept in `aside` for the next time.
Vec3 AwayFrom(Vec3 center, Vec3 point, float radius, std::optional<Vec3>& aside);
/// Not by the battle's seed, like the next.
Vec3 GetRandomXZDirection();
/// Round the world's origin.
Vec3 RandomNavmeshLocation(float radius);
/// The point itself with no ground within 10 metres.
Vec3 FastClampToNavmesh(Vec3 point);

struct CirclePoint {
    Vec3 Position{0};  // without success: the middle, or the point as it would be
    bool Success = false;
};
/// Cut short where the ground ends. The angle runs from x towards z.
CirclePoint GetClampedPointOnCircle(Vec3 center, float radius, float angleDegrees, float centerRadius);

bool AreOverlapping(const ITargetable& a, Vec3 pos, float radius);
bool AreOverlapping(const ITargetable& a, const ITargetable& b);

/// For a developer, to see what is reported of a crash amid a battle's code.
void CrashTheGame();

}  // namespace NavMeshUtility
