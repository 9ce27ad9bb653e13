/*
 * Collects the ground and obstacles of the loaded scenes and has them baked into a mesh. Changes
 * only mark a surface as stale; the bake waits for the next LiveMesh, so many changes in a row
 * cost one.
 */
#include "engine/navigation/NavMeshSurface.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/navigation/WalkableMesh.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

FIELDS(NavMeshSurface, _agentRadius, _center, _size)

static std::vector<NavMeshSurface*> Surfaces;

void NavMeshSurface::OnEnabled() { Surfaces.push_back(this); }

void NavMeshSurface::OnDisabled() {
    std::erase(Surfaces, this);
    // While it's off, ObstaclesChanged doesn't reach it, so it has to bake anew when it's back.
    _isStale = true;
}

void NavMeshSurface::ObstaclesChanged() {
    for (NavMeshSurface* surface : Surfaces)
        surface->_isStale = true;
}

const WalkableMesh* NavMeshSurface::LiveMesh() {
    if (Surfaces.empty())
        return nullptr;
    NavMeshSurface& live = *Surfaces.back();
    if (live._isStale)
        live.BuildNavMesh();
    return live._mesh.get();
}

static void AddTop(const BoxCollider& box, std::vector<Vec3>& triangles) {
    // Two triangles, three corners each. A size of (2, 1, 4) puts them at x ±1, y 0.5 and z ±2
    // around the box's centre.
    for (Vec2 side : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(-1, -1), Vec2(1, 1), Vec2(1, -1)})
        triangles.push_back(box.Owner().ToWorld(box._center + box._size * Vec3(side.x, 1, side.y) / 2.f));
}

/// By the tree and its switches: the lists of what runs don't yet hold a scene that is just waking.
static void Gather(const Object& object, int groundLayer, WalkableGround& ground) {
    // An inactive object hides everything below it.
    if (!object.ActiveSelf())
        return;
    if (auto* box = object.Get<BoxCollider>(); box && box->Enabled() && !box->_isTrigger && object.Layer() == groundLayer)
        AddTop(*box, ground.Triangles);
    if (auto* obstacle = object.Get<NavMeshObstacle>(); obstacle && obstacle->Enabled())
        ground.Obstacles.push_back(obstacle->Outline());
    for (const Object* child : object.Children())
        Gather(*child, groundLayer, ground);
}

void NavMeshSurface::BuildNavMesh() {
    WalkableGround ground{.AgentRadius = _agentRadius};
    const Object* top = &Owner();
    while (top->Parent())
        top = top->Parent();
    const int groundLayer = Layers::NumberOf("Environment");
    // The surface's own tree goes first, whether Loaded lists it or not. The comparison with top
    // keeps it from counting twice.
    Gather(*top, groundLayer, ground);
    for (const Scene* scene : Scenes::Loaded())
        for (const Object* root : scene->Roots())
            if (root != top)
                Gather(*root, groundLayer, ground);
    if (_size != Vec2(0)) {
        const Vec3 middle = Owner().ToWorld(_center), half(_size.x / 2, 0, _size.y / 2);
        ground.Limit = Bounds{middle - half, middle + half};
    }
    _mesh = WalkableMesh::Bake(ground);
    // Reached only when Bake didn't throw; otherwise the old mesh stays, and the next LiveMesh
    // tries again. A null mesh counts as up to date, too.
    _isStale = false;
}
