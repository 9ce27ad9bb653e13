#include "engine/canvas/LookFiles.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Font.h"
#include "engine/canvas/GlyphSheet.h"
#include "engine/canvas/Pictures.h"
#include "engine/content/Content.h"
#include "engine/render/Picture.h"
#include "engine/render/WorldFiles.h"
#include "engine/scene/Pattern.h"
#include <set>

namespace fs = std::filesystem;

static const char* const TEMPLATE_FOLDERS[] = {"parts/", "scenes/", "screens/"};
static std::set<std::string> BundlesTaken;  // by their files' names, which hold the version

/// One that didn't come with the program may have been downloaded.
static std::optional<std::string> ReadFromDevice(const fs::path& folder, const std::string& path) {
    bool shipped = Catalogue::IsInside(path) && fs::exists(folder / path);
    if (!shipped && !Content::IsOnDevice(path))
        return {};
    return shipped ? ReadFile(folder / path) : Content::Read(path);
}

static std::vector<uint8_t> ReadIcon(const fs::path& folder, std::string_view name) {
    const std::optional<std::string> png = ReadFromDevice(folder, "icons/" + std::string(name) + ".png");
    const Picture picture = png ? Picture::FromPng(*png) : Picture();
    std::vector<uint8_t> grey;
    for (size_t i = 0; i < picture.Pixels.size(); i += 4)
        grey.push_back(picture.Pixels[i]);
    return grey;
}

void LoadLookFiles(const fs::path& folder) {
    for (auto& file : fs::directory_iterator(folder / "fonts"))
        Font::Add(file.path().stem().string(), ReadFile(file.path()));
    const fs::path emoji = "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf";
    if (fs::exists(emoji))
        Font::Add("emoji", ReadFile(emoji));
    GlyphSheet::SetIconSource([folder](std::string_view name) { return ReadIcon(folder, name); });
    Pictures::SetSource([folder](const std::string& path) { return ReadFromDevice(folder, path); });
    Canvas::SetStyles(StyleSheet::Read("styles.xml", ReadFile(folder / "styles.xml")));
    LoadWorldFiles(folder);
    for (const char* part : TEMPLATE_FOLDERS)
        for (auto& file : fs::recursive_directory_iterator(folder / part))
            if (file.path().extension() == ".xml")
                Templates::Add(fs::relative(file.path(), folder).string(), ReadFile(file.path()));
    BundlesTaken.clear();
}

static bool IsTemplate(const std::string& path) {
    return path.ends_with(".xml") &&
           std::ranges::any_of(TEMPLATE_FOLDERS, [&](const char* folder) { return path.starts_with(folder); });
}

void LoadDownloadedLookFiles() {
    std::set<std::string> arrived,
        missing;  // one that arrives meanwhile waits for the next time, or half of it would never be read
    for (auto& catalogue : Content::Locators())
        for (const Location& asset : catalogue->Assets()) {
            const std::string& path = asset->InternalId;
            if (asset->Dependencies.empty() || !(IsTemplate(path) || IsWorldFile(path)))
                continue;
            const ResourceLocation& bundle = *asset->Dependencies[0];
            if (BundlesTaken.contains(bundle.InternalId) || missing.contains(bundle.InternalId))
                continue;
            if (!arrived.contains(bundle.InternalId) && !Content::Cache().Contains(*bundle.Data)) {
                missing.insert(bundle.InternalId);
                continue;
            }
            if (IsTemplate(path))
                Templates::Add(path, Content::Read(path));
            else
                AddWorldFile(path, Content::Read(path));
            arrived.insert(bundle.InternalId);
        }
    if (!arrived.empty())
        Templates::ForgetPatterns();
    BundlesTaken.merge(arrived);
}
