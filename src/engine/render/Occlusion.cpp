#include "engine/render/Occlusion.h"
#include <algorithm>
#include <atomic>
#include <map>
#include <thread>

/// Triangles in a tree of boxes, for rays.
class TriangleTree {
public:
    struct Face {
        Vec3 at, right, up;
        Vec3 Middle() const { return at + (right + up) / 3.f; }
    };

    explicit TriangleTree(std::vector<Face> faces)
        : _faces(std::move(faces)) {
        _nodes.reserve(_faces.size());
        Build(0, int(_faces.size()));
    }

    /// How far a ray comes, at most `far`; and whether it ends on a triangle's back.
    float Hit(Vec3 from, Vec3 way, float far, bool* onBack = nullptr) const {
        const Vec3 inverse = 1.f / (way + Vec3(1e-7f));
        int open[64], count = 0;
        open[count++] = 0;
        while (count) {
            const Node& node = _nodes[size_t(open[--count])];
            Vec3 a = (node.low - from) * inverse, b = (node.high - from) * inverse, in = glm::min(a, b), out = glm::max(a, b);
            if (std::max(std::max(in.x, in.y), std::max(in.z, 0.f)) > std::min(std::min(out.x, out.y), std::min(out.z, far)))
                continue;
            if (node.second) {
                open[count++] = int(&node - _nodes.data()) + 1;
                open[count++] = node.second;
                continue;
            }
            for (int i = node.begin; i < node.end; i++) {
                const Face& face = _faces[size_t(i)];
                Vec3 p = glm::cross(way, face.up);
                float area = glm::dot(face.right, p);
                if (std::abs(area) < 1e-9f)
                    continue;
                Vec3 s = from - face.at, q = glm::cross(s, face.right);
                float u = glm::dot(s, p) / area, v = glm::dot(way, q) / area, hit = glm::dot(face.up, q) / area;
                if (u >= 0 && v >= 0 && u + v <= 1 && hit > 1e-4f && hit < far) {
                    far = hit;
                    if (onBack)
                        *onBack = area < 0;
                }
            }
        }
        return far;
    }

private:
    struct Node {
        Vec3 low, high;
        int begin, end, second;  // the first child comes right after its parent
    };

    void Build(int begin, int end) {
        size_t self = _nodes.size();
        Node node{Vec3(1e9f), Vec3(-1e9f), begin, end, 0};
        for (int i = begin; i < end; i++)
            for (const Face& f = _faces[size_t(i)]; Vec3 v : {f.at, f.at + f.right, f.at + f.up}) {
                node.low = glm::min(node.low, v);
                node.high = glm::max(node.high, v);
            }
        _nodes.push_back(node);
        if (end - begin <= 4)
            return;
        Vec3 size = node.high - node.low;
        int axis = size.x > size.y ? (size.x > size.z ? 0 : 2) : (size.y > size.z ? 1 : 2), middle = (begin + end) / 2;
        std::nth_element(_faces.begin() + begin, _faces.begin() + middle, _faces.begin() + end,
                         [axis](const Face& a, const Face& b) { return a.Middle()[axis] < b.Middle()[axis]; });
        Build(begin, middle);
        _nodes[self].second = int(_nodes.size());
        Build(middle, end);
    }

    std::vector<Face> _faces;
    std::vector<Node> _nodes;
};

void BakeOcclusion(WorldMesh& mesh, float reach, const Rig::BoneArray* bones) {
    const int RAYS = 40;
    if (!mesh.SolidIndices)
        return;
    std::vector<Vec3> places, normals;
    for (const WorldVertex& vertex : mesh.Vertices) {
        Mat4 bone(1);
        if (bones) {
            float share = float(vertex.Share) / 255;
            bone = (*bones)[vertex.Bones[0]] * (1 - share) + (*bones)[vertex.Bones[1]] * share;
        }
        places.emplace_back(bone * Vec4(vertex.Position, 1));
        normals.push_back(Normalized(glm::transpose(glm::inverse(glm::mat3(bone))) * UnpackNormal(vertex.Normal)));
    }
    std::vector<TriangleTree::Face> faces;
    for (size_t i = 0; i < mesh.SolidIndices; i += 3) {
        Vec3 a = places[mesh.Indices[i]];
        faces.push_back({a, places[mesh.Indices[i + 1]] - a, places[mesh.Indices[i + 2]] - a});
    }
    if (bones)
        faces.push_back({{-9, 0, -9}, {18, 0, 0}, {9, 0, 18}});
    const TriangleTree tree(std::move(faces));

    std::array<Vec3, RAYS> ways;  // evenly over the half sphere, more of them upwards
    for (int i = 0; i < RAYS; i++) {
        float turn = float(i) * 2.399963f, out = (float(i) + 0.5f) / RAYS, side = std::sqrt(out);
        ways[size_t(i)] = {side * std::cos(turn), side * std::sin(turn), std::sqrt(1 - out)};
    }
    std::vector<bool> isSolid(mesh.Vertices.size());
    for (size_t i = 0; i < mesh.SolidIndices; i++)
        isSolid[mesh.Indices[i]] = true;

    std::atomic<size_t> next = 0;
    auto work = [&] {
        const size_t CHUNK = 64;
        for (size_t begin; (begin = next.fetch_add(CHUNK)) < mesh.Vertices.size();)
            for (size_t i = begin; i < std::min(begin + CHUNK, mesh.Vertices.size()); i++) {
                if (!isSolid[i])
                    continue;
                Vec3 n = normals[i], x = Normalized(glm::cross(n, std::abs(n.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0))),
                     y = glm::cross(n, x);
                float closed = 0;
                for (Vec3 way : ways) {
                    float hit = tree.Hit(places[i] + n * reach * 0.012f, x * way.x + y * way.y + n * way.z, reach);
                    if (hit < reach)
                        closed += 1 - std::pow(hit / reach, 0.6f);
                }
                mesh.Vertices[i].Occlusion = uint8_t(std::lround(std::clamp(1 - closed / RAYS * 1.05f, 0.f, 1.f) * 255));
            }
    };
    std::vector<std::thread> threads;
    for (unsigned i = 1; i < std::clamp(std::thread::hardware_concurrency(), 1u, 16u); i++)
        threads.emplace_back(work);
    work();
    for (std::thread& thread : threads)
        thread.join();
}

/// Being shut in isn't enough: the eye may be in there too, as under a tree.
static bool IsInsideABody(Vec3 point, Vec3 n, const TriangleTree& tree) {
    const float FAR = 1000;
    const Vec3 x = Normalized(glm::cross(n, std::abs(n.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0))), y = glm::cross(n, x);
    int backs = 0;
    for (Vec3 way : {n, n + x, n - x, n + y, n - y}) {
        bool onBack = false;
        if (tree.Hit(point, way, FAR, &onBack) == FAR)
            return false;
        backs += onBack;
    }
    return backs >= 2;  // one may have slipped through a seam
}

static bool IsBuried(const TriangleTree::Face& face, const TriangleTree& tree) {
    const float SPACING = 0.03f, OFF = 0.0005f;
    const Vec3 n = Normalized(glm::cross(face.right, face.up));
    const int steps = std::clamp(ToInt(std::max(glm::length(face.right), glm::length(face.up)) / SPACING), 3, 16);
    for (int u = 0; u <= steps; u++)
        for (int v = 0; u + v <= steps; v++) {
            Vec3 point = face.at + (face.right * float(u) + face.up * float(v)) / float(steps);
            if (!IsInsideABody(glm::mix(point, face.Middle(), 0.01f) + n * OFF, n, tree))
                return false;
        }
    return true;
}

void DropBuriedTriangles(WorldMesh& mesh) {
    auto corner = [&](size_t i) -> const WorldVertex& { return mesh.Vertices[mesh.Indices[i]]; };
    auto face = [&](size_t i) {
        Vec3 a = corner(i).Position;
        return TriangleTree::Face{a, corner(i + 1).Position - a, corner(i + 2).Position - a};
    };
    auto isCloth = [&](size_t i) { return corner(i).Bones[1] != 0; };
    std::map<int, std::vector<TriangleTree::Face>> faces;
    for (size_t i = 0; i < mesh.SolidIndices; i += 3)
        if (!isCloth(i))
            faces[corner(i).Bones[0]].push_back(face(i));
    const std::map<int, TriangleTree> trees(faces.begin(), faces.end());
    std::vector<uint32_t> kept;
    for (size_t i = 0; i < mesh.SolidIndices; i += 3)
        if (isCloth(i) || !IsBuried(face(i), trees.at(corner(i).Bones[0])))
            kept.insert(kept.end(), &mesh.Indices[i], &mesh.Indices[i] + 3);
    mesh.SetSolid(kept);
}
