/*
 * Passes each question on to the mesh of the live surface, which LiveMesh may have to bake first.
 * Without a mesh, each has its own empty answer.
 */
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/navigation/WalkableMesh.h"

namespace NavMesh {

std::optional<Vec3> SamplePosition(Vec3 point, float maxDistance) {
    const WalkableMesh* mesh = NavMeshSurface::LiveMesh();
    return mesh ? mesh->Sample(point, maxDistance) : std::nullopt;
}

RayHit Raycast(Vec3 from, Vec3 to) {
    const WalkableMesh* mesh = NavMeshSurface::LiveMesh();
    return mesh ? mesh->Raycast(from, to) : RayHit{from, true};
}

bool CalculatePath(Vec3 from, Vec3 to, NavMeshPath& path) {
    // FindPath may return without touching the path, so a reused one must not keep its old
    // corners.
    path.ClearCorners();
    if (const WalkableMesh* mesh = NavMeshSurface::LiveMesh())
        mesh->FindPath(from, to, path);
    return !path.Corners.empty();
}

Triangulation CalculateTriangulation() {
    const WalkableMesh* mesh = NavMeshSurface::LiveMesh();
    return mesh ? mesh->Triangulate() : Triangulation();
}

}  // namespace NavMesh
