#pragma once
#include "engine/base/Math.h"
#include <optional>
#include <vector>

/// A way over the walkable ground. It holds points, so it outlasts a change of the mesh.
struct NavMeshPath {
    enum class PathStatus { Complete, Partial, Invalid };

    PathStatus Status = PathStatus::Invalid;
    std::vector<Vec3> Corners;  // the start first; a partial one ends as near to its goal as it can

    bool IsComplete() const { return Status == PathStatus::Complete; }
    void ClearCorners() {
        Status = PathStatus::Invalid;
        Corners.clear();
    }
};

/// Questions to the walkable ground, which the scene's NavMeshSurface provides. Without one there is none.
namespace NavMesh {

constexpr float ANY_DISTANCE = std::numeric_limits<float>::infinity();

struct RayHit {
    Vec3 Position{0};  // where it stopped, or else its target
    bool Blocked = false;
};

struct Triangulation {
    std::vector<Vec3> Vertices;
    std::vector<int> Indices;
};

/// The nearest walkable point within a sphere.
std::optional<Vec3> SamplePosition(Vec3 point, float maxDistance);
/// Walks straight towards a target, whose height doesn't count, from the walkable point nearest to `from`. With no ground
/// near, it is blocked at `from`.
RayHit Raycast(Vec3 from, Vec3 to);
/// Between the walkable points nearest to the two. True for a partial path too.
bool CalculatePath(Vec3 from, Vec3 to, NavMeshPath& path);
Triangulation CalculateTriangulation();

}  // namespace NavMesh
