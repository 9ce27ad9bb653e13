#pragma once
#include "engine/render/WorldMesh.h"

// Fits a mesh to how it is drawn: light is worked out for each vertex, and each vertex costs in every pass.

/// Halves the sides of solid triangles until none is longer than `longest` metres, so that a lamp's light has vertices to lie on.
/// Far from the mesh's middle they may stay longer. Nothing changes its shape, colour or occlusion.
void SplitLongSides(WorldMesh& mesh, float longest);

/// Brings solid triangles that lie near one another together, so that a run of them is either in sight or not.
void SortByPlace(WorldMesh& mesh);

/// Forgets the vertices that no triangle uses, and brings the others into the order of their use.
void DropUnusedVertices(WorldMesh& mesh);

/// The solid triangles on fewer of the mesh's own vertices.
std::vector<uint32_t> IndicesFromAfar(const WorldMesh& mesh);  // soft edges become smooth
std::vector<uint32_t> IndicesOfHull(const WorldMesh& mesh);    // the same outline, but no colours
std::vector<uint32_t> IndicesOfShadow(const WorldMesh& mesh);  // without what is smaller than a finger
