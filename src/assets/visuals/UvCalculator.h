#pragma once
#include "engine/navigation/NavMesh.h"

namespace UvCalculator {

/// One for each vertex: its place seen along the axis that its last triangle faces most, with `scale` metres to a picture.
std::vector<Vec2> CalculateUVs(const NavMesh::Triangulation& triangulation, float scale);

}  // namespace UvCalculator
