#pragma once
#include "engine/navigation/NavMesh.h"
#include "engine/scene/Bounds.h"
#include <memory>

class dtNavMesh;
class dtNavMeshQuery;

/// What a walkable mesh is made from, in world space.
struct WalkableGround {
    std::vector<Vec3> Triangles;
    std::vector<std::vector<Vec3>> Obstacles;  // outlines without dents
    std::optional<Bounds> Limit;               // its heights don't count
    float AgentRadius = 0;
};

/// The polygons that can be walked on, baked by Recast and searched by Detour. NavMesh says what the questions mean.
class WalkableMesh {
public:
    /// Nothing if no ground is left.
    static std::unique_ptr<WalkableMesh> Bake(const WalkableGround& ground);
    /// Takes over a tile in Detour's format.
    WalkableMesh(unsigned char* tile, int size);

    std::optional<Vec3> Sample(Vec3 point, float maxDistance) const;
    NavMesh::RayHit Raycast(Vec3 from, Vec3 to) const;
    void FindPath(Vec3 from, Vec3 to, NavMeshPath& path) const;
    NavMesh::Triangulation Triangulate() const;

private:
    struct Polygon {
        Bounds Box;
        Vec3 Middle;
        unsigned Id;
    };
    struct Spot {
        Vec3 Point;
        const Polygon* On;
    };

    Vec3 ClosestOn(unsigned polygon, Vec3 point) const;
    std::optional<Spot> Nearest(Vec3 point, float maxDistance) const;
    std::optional<Vec3> FindEdge(const Spot& from, Vec3 to) const;
    std::optional<Vec3> FindStop(Spot from, Vec3 to) const;

    std::unique_ptr<dtNavMesh, void (*)(dtNavMesh*)> _mesh;
    std::unique_ptr<dtNavMeshQuery, void (*)(dtNavMeshQuery*)> _query;
    std::vector<Polygon> _polygons;
};
