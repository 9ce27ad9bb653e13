#pragma once
#include "engine/scene/Component.h"

/// Takes the ground under it out of the walkable area while it is switched on. Rays pass it.
class NavMeshObstacle final : public Component {
    OBJECT(NavMeshObstacle, Component)
public:
    Vec3 _center{0};
    Vec2 _size{1};      // along its object's x and z
    float _radius = 0;  // with one it is round, and has no size

    /// In the world, corner after corner.
    std::vector<Vec3> Outline() const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
