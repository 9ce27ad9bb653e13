#include "Processors.h"
#include "engine/render/WorldFiles.h"
#include "engine/render/WorldModel.h"
#include <mutex>

namespace fs = std::filesystem;

/// The meshes of a figure, a scene or a thing, with the shade in their corners.
static std::string BakeMeshes(const fs::path& content, const std::string& path) {
    static std::mutex mutex;
    static fs::path loaded;
    {
        std::lock_guard lock(mutex);
        if (loaded != content)
            LoadWorldFiles(content);
        loaded = content;
    }
    return BakeWorld(fs::path(path).stem().string());
}

const std::vector<Processor>& Processors() {
    static const std::vector<Processor> all = {
        {"world/scenes/", ".xml", ".mesh", "world/", 2, BakeMeshes},
        {"world/heroes/", ".xml", ".mesh", "world/", 2, BakeMeshes},
        {"world/enemies/", ".xml", ".mesh", "world/", 2, BakeMeshes},
    };
    return all;
}
