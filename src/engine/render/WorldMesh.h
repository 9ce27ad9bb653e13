#pragma once
#include "engine/base/Math.h"
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

struct WorldVertex {
    Vec3 Position;
    uint32_t Normal, Hull;                  // ten signed bits a part
    uint8_t Color[4];                       // see PackColor
    uint8_t Occlusion, Glow, Shine, Share;  // Glow: half of it; Share: how much the second bone has of the vertex
    uint8_t Bones[4];                       // two of them
};
static_assert(sizeof(WorldVertex) == 32);

/// A mesh as it is drawn and stored.
struct WorldMesh {
    std::vector<WorldVertex> Vertices;
    std::vector<uint32_t> Indices;  // triangles: solid ones first, then those that one sees through
    uint32_t SolidIndices = 0;
    Vec3 Low{}, High{};  // of a figure: where it stands at rest

    bool IsEmpty() const { return Indices.empty(); }
    /// These in place of the solid triangles.
    void SetSolid(const std::vector<uint32_t>& indices);

    /// Appends the binary form, or reads it from the front of `data`. False when it is broken.
    void Write(std::string& data) const;
    bool Read(std::string_view& data);
    /// Of that form at the front of `data`, in bytes; 0 when it is broken.
    static size_t Measure(std::string_view data);

    // What the renderer made of it.
    mutable std::shared_ptr<struct MeshBuffers> Buffers;
};

uint32_t PackNormal(Vec3 normal);
Vec3 UnpackNormal(uint32_t packed);
/// Linear colours up to 2, with the finer steps in the dark.
void PackColor(Vec4 color, uint8_t (&packed)[4]);
Vec4 UnpackColor(const uint8_t (&packed)[4]);

/// Meshes by what they were made from, so that equal figures share one. Those baked with the content come from here too.
class MeshLibrary {
public:
    static MeshLibrary& Current();

    /// `data` from BakeWorld. Nothing of it is used, and the answer is false, when it is broken.
    bool AddBaked(std::string data);
    std::set<uint64_t> BakedKeys() const;
    std::shared_ptr<const WorldMesh> Find(uint64_t key);
    void Add(uint64_t key, const std::shared_ptr<const WorldMesh>& mesh) { _alive[key] = mesh; }
    /// Forgets what was baked; meshes in use stay.
    void Clear();

private:
    struct Baked {
        std::shared_ptr<const std::string> File;
        std::string_view Data;  // in it
    };
    std::unordered_map<uint64_t, Baked> _baked;
    std::unordered_map<uint64_t, std::weak_ptr<const WorldMesh>> _alive;
};
