#include "engine/render/WorldMesh.h"
#include <algorithm>
#include <cstring>

uint32_t PackNormal(Vec3 normal) {
    auto part = [](float value) { return uint32_t(int(std::round(std::clamp(value, -1.f, 1.f) * 511))) & 1023; };
    return part(normal.x) | part(normal.y) << 10 | part(normal.z) << 20;
}

Vec3 UnpackNormal(uint32_t packed) {
    auto part = [&](int shift) { return float(int32_t(packed << (22 - shift)) >> 22) / 511; };
    return {part(0), part(10), part(20)};
}

void PackColor(Vec4 color, uint8_t (&packed)[4]) {
    for (int i = 0; i < 3; i++)
        packed[i] = uint8_t(std::lround(std::pow(std::clamp(color[i] / 2, 0.f, 1.f), 1 / 2.2f) * 255));
    packed[3] = uint8_t(std::lround(std::clamp(color.a, 0.f, 1.f) * 255));
}

Vec4 UnpackColor(const uint8_t (&packed)[4]) {
    auto part = [&](int i) { return std::pow(float(packed[i]) / 255, 2.2f) * 2; };
    return {part(0), part(1), part(2), float(packed[3]) / 255};
}

void WorldMesh::SetSolid(const std::vector<uint32_t>& indices) {
    Indices.erase(Indices.begin(), Indices.begin() + SolidIndices);
    Indices.insert(Indices.begin(), indices.begin(), indices.end());
    SolidIndices = uint32_t(indices.size());
}

struct MeshHeader {
    uint32_t vertices, indices, solid, reserved;
    Vec3 low, high;
};

void WorldMesh::Write(std::string& data) const {
    MeshHeader header{uint32_t(Vertices.size()), uint32_t(Indices.size()), SolidIndices, 0, Low, High};
    data.append(reinterpret_cast<const char*>(&header), sizeof header);
    data.append(reinterpret_cast<const char*>(Vertices.data()), Vertices.size() * sizeof(WorldVertex));
    if (Vertices.size() <= 65536)
        for (uint32_t index : Indices)
            data.append({char(index & 255), char(index >> 8)});
    else
        data.append(reinterpret_cast<const char*>(Indices.data()), Indices.size() * 4);
}

/// Calls `take` with each of them, whether stored in two bytes or in four.
template <class Take> static void ForIndices(const MeshHeader& header, const char* from, Take take) {
    auto read = [&]<class Stored>(Stored stored) {
        for (uint32_t i = 0; i < header.indices; i++) {
            std::memcpy(&stored, from + i * sizeof stored, sizeof stored);
            take(i, stored);
        }
    };
    header.vertices <= 65536 ? read(uint16_t()) : read(uint32_t());
}

size_t WorldMesh::Measure(std::string_view data) {
    MeshHeader header;
    if (data.size() < sizeof header)
        return 0;
    std::memcpy(&header, data.data(), sizeof header);
    const size_t indices = sizeof header + header.vertices * sizeof(WorldVertex),
                 end = indices + header.indices * (header.vertices <= 65536 ? sizeof(uint16_t) : sizeof(uint32_t));
    if (data.size() < end || header.solid > header.indices || header.solid % 3 || header.indices % 3)
        return 0;
    uint32_t highest = 0;
    ForIndices(header, data.data() + indices, [&](uint32_t, uint32_t index) { highest = std::max(highest, index); });
    return header.indices && highest >= header.vertices ? 0 : end;
}

bool WorldMesh::Read(std::string_view& data) {
    const size_t end = Measure(data);
    if (!end)
        return false;
    MeshHeader header;
    std::memcpy(&header, data.data(), sizeof header);
    const char* vertices = data.data() + sizeof header;
    Vertices.resize(header.vertices);
    std::memcpy(Vertices.data(), vertices, header.vertices * sizeof(WorldVertex));
    Indices.resize(header.indices);
    ForIndices(header, vertices + header.vertices * sizeof(WorldVertex), [&](uint32_t i, uint32_t index) { Indices[i] = index; });
    SolidIndices = header.solid;
    Low = header.low;
    High = header.high;
    data.remove_prefix(end);
    return true;
}

MeshLibrary& MeshLibrary::Current() {
    static MeshLibrary library;
    return library;
}

bool MeshLibrary::AddBaked(std::string bytes) {
    const auto file = std::make_shared<const std::string>(std::move(bytes));
    std::unordered_map<uint64_t, Baked> read;
    for (std::string_view data = *file; !data.empty();) {
        uint64_t key;
        if (data.size() < sizeof key)
            return false;
        std::memcpy(&key, data.data(), sizeof key);
        data.remove_prefix(sizeof key);
        const size_t length = WorldMesh::Measure(data);
        if (!length)
            return false;
        read.try_emplace(key, file, data.substr(0, length));
        data.remove_prefix(length);
    }
    _baked.merge(read);
    return true;
}

std::set<uint64_t> MeshLibrary::BakedKeys() const {
    std::set<uint64_t> keys;
    for (auto& [key, baked] : _baked)
        keys.insert(key);
    return keys;
}

std::shared_ptr<const WorldMesh> MeshLibrary::Find(uint64_t key) {
    if (auto found = _alive.find(key); found != _alive.end())
        if (auto mesh = found->second.lock())
            return mesh;
    auto baked = _baked.find(key);
    if (baked == _baked.end())
        return nullptr;
    auto mesh = std::make_shared<WorldMesh>();
    std::string_view data = baked->second.Data;
    mesh->Read(data);
    _alive[key] = mesh;
    return mesh;
}

void MeshLibrary::Clear() { _baked.clear(); }
