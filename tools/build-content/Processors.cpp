#include "Processors.h"
#include "engine/render/WorldFiles.h"
#include "engine/render/WorldModel.h"
#include <mutex>

namespace fs = std::filesystem;

/// The meshes of a figure, a scene or a thing, with the shade in their corners.
static std::string BakeMeshes(const fs::path& content, const std::string& path, const BuildCache& cache) {
    static std::mutex mutex;
    static fs::path loaded;
    {
        std::lock_guard lock(mutex);
        if (loaded != content)
            LoadWorldFiles(content);
        loaded = content;
    }
    const Element element = Templates::Expand(fs::path(path).stem().string());
    const uint64_t key = HashOf(element, WorldStyle::Current().VersionFor(element) + MESH_VERSION);
    BuildCache::Lock lock(cache, std::to_string(key));
    if (std::optional<std::string> baked = cache.Find(key))
        return *baked;
    const std::string baked = BakeWorld(element, {});
    cache.Add(key, baked);
    return baked;
}

const std::vector<Processor>& Processors() {
    static const std::vector<Processor> all = {
        {"world/dungeons/", ".xml", ".mesh", {"world/", "styles.xml"}, MESH_VERSION, BakeMeshes},
        {"world/scenes/", ".xml", ".mesh", {"world/", "styles.xml"}, MESH_VERSION, BakeMeshes},
        {"world/heroes/", ".xml", ".mesh", {"world/", "styles.xml"}, MESH_VERSION, BakeMeshes},
        {"world/enemies/", ".xml", ".mesh", {"world/", "styles.xml"}, MESH_VERSION, BakeMeshes},
    };
    return all;
}
