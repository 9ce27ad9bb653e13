#include "engine/render/MeshTrimming.h"
#include "engine/render/Rig.h"
#include <algorithm>
#include <cstring>

static WorldVertex Between(const WorldVertex& a, const WorldVertex& b) {
    WorldVertex middle = a;
    middle.Position = (a.Position + b.Position) / 2.f;
    middle.Normal = PackNormal((UnpackNormal(a.Normal) + UnpackNormal(b.Normal)) / 2.f);
    PackColor((UnpackColor(a.Color) + UnpackColor(b.Color)) / 2.f, middle.Color);
    middle.Occlusion = uint8_t((a.Occlusion + b.Occlusion + 1) / 2);
    return middle;
}

void SplitLongSides(WorldMesh& mesh, float longest) {
    const float NEAR = 7;  // metres
    // Of the side alone, so that the triangle beyond it is split alike and no crack opens. Its length, or 0.
    auto tooLong = [&](uint32_t a, uint32_t b) {
        Vec3 from = mesh.Vertices[a].Position, to = mesh.Vertices[b].Position;
        float out = glm::length(from + to) / 2 / NEAR, length = glm::distance(from, to);
        return length > longest * std::max(out * out * 0.5f + 0.5f, 1.f) ? length : 0;
    };
    std::unordered_map<uint64_t, uint32_t> middles;
    std::vector<uint32_t> indices;
    auto add = [&](auto& self, uint32_t a, uint32_t b, uint32_t c) -> void {
        float ab = tooLong(a, b), bc = tooLong(b, c), ca = tooLong(c, a);
        if (ab < bc || ab < ca)
            return self(self, b, c, a);
        if (ab == 0)
            return void(indices.insert(indices.end(), {a, b, c}));
        auto [found, added] = middles.try_emplace(uint64_t(std::min(a, b)) << 32 | std::max(a, b), mesh.Vertices.size());
        const uint32_t middle = found->second;
        if (added)
            mesh.Vertices.push_back(Between(mesh.Vertices[a], mesh.Vertices[b]));
        self(self, a, middle, c);
        self(self, middle, b, c);
    };
    for (size_t i = 0; i < mesh.SolidIndices; i += 3)
        add(add, mesh.Indices[i], mesh.Indices[i + 1], mesh.Indices[i + 2]);
    mesh.SetSolid(indices);
}

void SortByPlace(WorldMesh& mesh) {
    static constexpr float CELL = 2;  // metres
    // Cells that follow one another on a Z-shaped curve are neighbours.
    auto spread = [](float value) {
        uint32_t cell = uint32_t(int(std::floor(value / CELL)) + (1 << 9)) & 1023, bits = 0;
        for (int i = 0; i < 10; i++)
            bits |= (cell >> i & 1) << (2 * i);
        return bits;
    };
    std::vector<std::pair<uint32_t, size_t>> triangles;  // by their cells, and where they stood
    for (size_t i = 0; i < mesh.SolidIndices; i += 3) {
        auto corner = [&](size_t k) { return mesh.Vertices[mesh.Indices[i + k]].Position; };
        const Vec3 middle = (corner(0) + corner(1) + corner(2)) / 3.f;
        triangles.emplace_back(spread(middle.x) | spread(middle.z) << 1, i);
    }
    std::ranges::sort(triangles);
    std::vector<uint32_t> indices;
    for (auto& [cell, at] : triangles)
        indices.insert(indices.end(), &mesh.Indices[at], &mesh.Indices[at] + 3);
    mesh.SetSolid(indices);
}

void DropUnusedVertices(WorldMesh& mesh) {
    const uint32_t NONE = ~0u;
    std::vector<uint32_t> places(mesh.Vertices.size(), NONE);
    std::vector<WorldVertex> used;
    for (uint32_t& index : mesh.Indices) {
        if (places[index] == NONE) {
            places[index] = uint32_t(used.size());
            used.push_back(mesh.Vertices[index]);
        }
        index = places[index];
    }
    mesh.Vertices = std::move(used);
}

/// For each vertex stands the first one that is `alike`, on the same bones and in the same cell of a grid.
template <class Alike> static std::vector<uint32_t> Welded(const WorldMesh& mesh, float cell, Alike alike) {
    std::unordered_multimap<uint64_t, uint32_t> standing(mesh.Vertices.size());
    std::vector<uint32_t> standIns(mesh.Vertices.size()), indices;
    for (uint32_t i = 0; i < mesh.Vertices.size(); i++) {
        const WorldVertex& vertex = mesh.Vertices[i];
        uint64_t key = uint64_t(vertex.Bones[0]) << 5 | vertex.Bones[1];
        for (int axis = 0; axis < 3; axis++)
            key = key << 18 | (uint64_t(std::lround(vertex.Position[axis] / cell)) & 0x3FFFF);
        auto [from, to] = standing.equal_range(key);
        auto found = std::find_if(from, to, [&](auto& entry) { return alike(vertex, mesh.Vertices[entry.second]); });
        standIns[i] = (found != to ? found : standing.emplace(key, i))->second;
    }
    for (size_t i = 0; i < mesh.SolidIndices; i += 3) {
        uint32_t a = standIns[mesh.Indices[i]], b = standIns[mesh.Indices[i + 1]], c = standIns[mesh.Indices[i + 2]];
        if (a != b && b != c && c != a)
            indices.insert(indices.end(), {a, b, c});
    }
    return indices;
}

static constexpr float SAME_PLACE = 0.0005f;

std::vector<uint32_t> IndicesFromAfar(const WorldMesh& mesh) {
    const float SOFT_EDGE = 0.975f;  // a cosine
    return Welded(mesh, SAME_PLACE, [&](const WorldVertex& a, const WorldVertex& b) {
        return !std::memcmp(a.Color, b.Color, sizeof a.Color) && a.Glow == b.Glow &&
               glm::dot(UnpackNormal(a.Normal), UnpackNormal(b.Normal)) > SOFT_EDGE;
    });
}

/// What moves in a face lies too flat for an outline, and is too small for a shadow.
static std::vector<uint32_t> WithoutFace(const WorldMesh& mesh, const std::vector<uint32_t>& indices) {
    std::vector<uint32_t> left;
    for (size_t i = 0; i < indices.size(); i += 3)
        if (mesh.Vertices[indices[i]].Bones[0] < Rig::RightBrow)
            left.insert(left.end(), &indices[i], &indices[i] + 3);
    return left;
}

std::vector<uint32_t> IndicesOfHull(const WorldMesh& mesh) {
    return WithoutFace(mesh, Welded(mesh, SAME_PLACE, [](auto& a, auto& b) { return a.Hull == b.Hull; }));
}

std::vector<uint32_t> IndicesOfShadow(const WorldMesh& mesh) {
    return WithoutFace(mesh, Welded(mesh, 0.05f, [](auto&, auto&) { return true; }));
}
