/*
 * Flattens a triangle mesh into picture coordinates, dropping for each triangle the axis along
 * which its normal is longest.
 */
#include "assets/visuals/UvCalculator.h"

static Vec2 Project(Vec3 point, Vec3 normal) {
    const Vec3 size = glm::abs(normal);
    // The height must win outright: a normal of (1, 1, 0) falls through to the last case and gives
    // (y, z).
    if (size.y > std::max(size.x, size.z))
        return {point.x, point.z};
    return size.z > size.x ? Vec2(point.x, point.y) : Vec2(point.y, point.z);
}

std::vector<Vec2> UvCalculator::CalculateUVs(const NavMesh::Triangulation& triangulation, float scale) {
    const auto& [vertices, indices] = triangulation;
    std::vector<Vec2> uvs(vertices.size(), Vec2(0));
    for (size_t i = 0; i < indices.size(); i += 3) {
        // at() throws on a broken triple or an index out of range, so the unchecked access in the
        // corner loop stays within bounds.
        const size_t a = size_t(indices.at(i)), b = size_t(indices.at(i + 1)), c = size_t(indices.at(i + 2));
        const Vec3 normal = glm::cross(vertices.at(b) - vertices.at(a), vertices.at(c) - vertices.at(a));
        for (size_t corner : {a, b, c})
            uvs[corner] = Project(vertices[corner], normal) / scale;
    }
    return uvs;
}
