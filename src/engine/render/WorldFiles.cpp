#include "engine/render/WorldFiles.h"
#include "engine/base/Files.h"
#include "engine/render/WorldModel.h"
#include <algorithm>

namespace fs = std::filesystem;

static const char* const STYLE_FILES[] = {"styles.xml", "world/forms.xml", "world/rig.xml"};

bool IsWorldFile(const std::string& path) {
    return path.starts_with("world/") && (path.ends_with(".mesh") || path.ends_with(".xml")) &&
           std::ranges::find(STYLE_FILES, path) == std::end(STYLE_FILES);
}

void AddWorldFile(const std::string& path, std::string bytes) {
    if (path.ends_with(".xml"))
        Templates::Add(path, std::move(bytes));
    else if (!MeshLibrary::Current().AddBaked(std::move(bytes)))
        throw std::runtime_error(path + " holds no meshes");
}

void LoadWorldFiles(const fs::path& folder) {
    for (const char* path : STYLE_FILES)
        WorldStyle::Current().Read(path, ReadFile(folder / path));
    MeshLibrary::Current().Clear();
    for (auto& file : fs::recursive_directory_iterator(folder / "world"))
        if (std::string path = file.path().lexically_relative(folder); IsWorldFile(path))
            AddWorldFile(path, ReadFile(file.path()));
}
