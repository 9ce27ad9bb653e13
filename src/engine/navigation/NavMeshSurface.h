#pragma once
#include "engine/scene/Component.h"

class WalkableMesh;

/// Makes a scene walkable: on the tops of its active boxes on the layer "Environment", and round its active obstacles. Ground
/// that touches is connected. Of several surfaces, the last one switched on counts.
class NavMeshSurface final : public Component {
    OBJECT(NavMeshSurface, Component)
public:
    float _agentRadius = 0.45f;  // how far the area keeps from edges and obstacles
    Vec3 _center{0};
    Vec2 _size{0};  // along the world's x and z. With one, ground beyond it is only there for rays

    /// From the scene as it is now. Needed when ground has come, gone or moved; obstacles that are switched tell by themselves.
    void BuildNavMesh();

    /// Brought up to date. Nothing without a surface, or without ground.
    static const WalkableMesh* LiveMesh();
    static void ObstaclesChanged();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::unique_ptr<WalkableMesh> _mesh;
    bool _isStale = true;
};
