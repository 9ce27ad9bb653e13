#pragma once
#include "engine/render/Rig.h"
#include "engine/render/WorldMesh.h"

/// Darkens the solid vertices of a mesh that see little of the sky, by what lies within `reach` metres of them. `bones`: of a
/// figure, which then also stands on the ground. Uses all cores.
void BakeOcclusion(WorldMesh& mesh, float reach, const Rig::BoneArray* bones = nullptr);

/// Drops the solid triangles that nobody can see, as they lie inside other shapes on the same bone.
void DropBuriedTriangles(WorldMesh& mesh);
