#include "engine/canvas/LookFiles.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Font.h"
#include "engine/canvas/GlyphSheet.h"
#include "engine/canvas/Pictures.h"
#include "engine/content/Content.h"
#include "engine/content/RunOperation.h"
#include "engine/render/Picture.h"
#include "engine/render/WorldFiles.h"
#include "engine/scene/Pattern.h"
#include <map>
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

/// The templates and meshes of those bundles that are there and weren't taken yet, by the bundle's file.
static std::map<std::string, std::vector<std::string>> FindArrived(const std::vector<Location>& assets) {
    std::set<Location> bundles;
    for (const Location& asset : assets)
        bundles.insert(asset->Dependencies.begin(), asset->Dependencies.end());
    std::map<std::string, std::vector<std::string>> arrived;
    for (const Location& bundle : bundles)
        if (!BundlesTaken.contains(bundle->InternalId) && Content::Cache().Contains(*bundle->Data))
            arrived[bundle->InternalId];
    if (arrived.empty())
        return arrived;
    for (auto& catalogue : Content::Locators())
        for (const Location& asset : catalogue->Assets()) {
            const std::string& path = asset->InternalId;
            if (asset->Dependencies.empty() || !(IsTemplate(path) || IsWorldFile(path)))
                continue;
            if (auto bundle = arrived.find(asset->Dependencies[0]->InternalId); bundle != arrived.end())
                bundle->second.push_back(path);
        }
    return arrived;
}

static void Take(const std::string& path, std::string bytes) {
    if (IsTemplate(path))
        Templates::Add(path, std::move(bytes));
    else
        AddWorldFile(path, std::move(bytes));
}

void LoadLookFilesFor(const std::vector<Location>& assets) {
    const auto arrived = FindArrived(assets);
    for (auto& [bundle, paths] : arrived)
        for (const std::string& path : paths)
            Take(path, Content::Read(path));
    for (auto& [bundle, paths] : arrived)
        BundlesTaken.insert(bundle);
    if (!arrived.empty())
        Templates::ForgetPatterns();
}

static Task<> TakeFromWorker(std::string bundle, std::vector<std::string> paths) {
    try {
        const auto files = co_await Content::ReadAside(paths);
        if (BundlesTaken.contains(bundle))
            co_return;  // somebody couldn't wait
        for (size_t i = 0; i < files->size(); i++)
            Take(paths[i], std::move((*files)[i]));
        BundlesTaken.insert(bundle);
        Templates::ForgetPatterns();
    } catch (const std::exception&) {  // LoadLookFilesFor meets it again, and says so
    }
}

Operation UnpackLookFilesFor(const std::vector<Location>& assets) {
    static std::map<std::string, Operation> started;  // by the bundle's file
    std::vector<Operation> running;
    for (auto& [bundle, paths] : FindArrived(assets)) {
        Operation& unpacking = started[bundle];
        if (unpacking.IsDone())
            unpacking = Begin(TakeFromWorker(bundle, paths));
        running.push_back(unpacking);
    }
    return running.empty() ? Operation() : Begin(All(std::move(running)));
}
