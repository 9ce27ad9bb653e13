/*
 * Gives an obstacle's outline to the baking, and marks the surfaces as stale whenever an obstacle
 * is switched on or off.
 */
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/base/Ground.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/scene/Object.h"

FIELDS(NavMeshObstacle, _center, _size, _radius)

std::vector<Vec3> NavMeshObstacle::Outline() const {
    constexpr int ROUND_CORNERS = 12;
    std::vector<Vec3> outline;
    // A circle becomes twelve corners 30 degrees apart. A box of size (4, 2) has its corners at x
    // ±2 and z ±1 from the centre.
    if (_radius > 0)
        for (int i = 0; i < ROUND_CORNERS; i++)
            outline.push_back(Owner().ToWorld(_center + TurnedAboutUp({0, 0, _radius}, 360.f * float(i) / ROUND_CORNERS)));
    else
        for (Vec2 side : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)})
            outline.push_back(Owner().ToWorld(_center + Vec3(side.x * _size.x, 0, side.y * _size.y) / 2.f));
    return outline;
}

void NavMeshObstacle::OnEnabled() { NavMeshSurface::ObstaclesChanged(); }
void NavMeshObstacle::OnDisabled() { NavMeshSurface::ObstaclesChanged(); }
