#include "engine/render/WorldFiles.h"
#include "engine/content/Files.h"
#include "engine/render/WorldModel.h"

namespace fs = std::filesystem;

void LoadWorldFiles(const fs::path& folder) {
    for (const char* path : {"styles.xml", "world/forms.xml", "world/rig.xml"})
        WorldStyle::Current().Read(path, ReadFile(folder / path));
    MeshLibrary::Current().Clear();
    for (auto& file : fs::recursive_directory_iterator(folder / "world")) {
        fs::path name = file.path().filename();
        if (name.extension() == ".mesh") {
            if (!MeshLibrary::Current().AddBaked(ReadFile(file.path())))
                throw std::runtime_error(file.path().string() + " holds no meshes");
        } else if (name.extension() == ".xml" && name != "forms.xml" && name != "rig.xml")
            Templates::Add(fs::relative(file.path(), folder).string(), ReadFile(file.path()));
    }
}
