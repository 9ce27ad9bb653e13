/*
 * Draws the current walkable triangles anew on every post-render call, so a rebuilt area shows up
 * without any notice to this class.
 */
#include "battle/ground/NavMeshRenderer.h"
#include "engine/navigation/NavMesh.h"
#include "engine/render/World.h"

FIELDS(NavMeshRenderer)

void NavMeshRenderer::Init(const Color& material) {
    Material = material;
    World::OnPostRender.AddListener(this, &NavMeshRenderer::RegenerateNavMeshVisual);
}

void NavMeshRenderer::EnableWalkableAreaVisual(bool enable, std::optional<Color> material) {
    Material = material.value_or(Material);
    SetActive(enable);
}

void NavMeshRenderer::RegenerateNavMeshVisual(World::Shapes& shapes) {
    // The listener stays attached while the object is switched off, so this check is what hides
    // the tint.
    if (!ActiveAndEnabled())
        return;
    const Vec3 lift(0, 0.07f, 0);  // above cobbles and inlays
    const auto [vertices, indices] = NavMesh::CalculateTriangulation();
    const auto corner = [&](size_t i) { return vertices[size_t(indices[i])] + lift; };
    // Each run of three indices names the corners of one triangle.
    for (size_t i = 0; i < indices.size(); i += 3)
        shapes.Triangle(corner(i), corner(i + 1), corner(i + 2), Material);
}
