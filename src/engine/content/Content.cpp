/*
 * Answers where an asset lies and reads its bytes, over two catalogues: the server's, whose assets
 * lie in cached bundles, and a built folder's. A key goes through Locate to its locations,
 * FindThere picks one that is on the device, and SourceOf turns it into a folder path or an open
 * bundle. Open bundles are kept by file in TheContent and reused. One that SourceOf or
 * Content::Read finds damaged is removed from the device, so that it counts as missing.
 */
#include "engine/base/Files.h"
#include "engine/content/ContentState.h"
#include <algorithm>
#include <SDL.h>

namespace fs = std::filesystem;

/// Where the name of a part begins, less one.
static size_t PartSign(const std::string& path) {
    if (size_t sign = path.find('#'); sign != std::string::npos)
        return sign;
    // Without a '#', the last slash separates a part only if a sheet of the folder's name is
    // known: with "pictures/things.sheet", "pictures/things/gold" gives 15, so the name is
    // "pictures/things" and the part "gold".
    size_t slash = path.rfind('/');
    return slash == std::string::npos || Content::Locate(path.substr(0, slash) + ".sheet").empty() ? std::string::npos : slash;
}

std::string AssetNameOf(const AssetReference& reference) { return reference.Path.substr(0, PartSign(reference.Path)); }

namespace Content {

void UseFolder(const fs::path& built) {
    // Comes first, so that a folder that can't be read throws before anything is changed.
    TheContent.OfFolder = Catalogue::OfFolder(built);
    TheContent.Folder = built;
}

void UseServer(ContentServer server) {
    // Must come before the move, which may leave server.Folder empty.
    TheContent.Cache = BundleCache(server.Folder / "bundles");
    TheContent.Server = std::move(server);
}

fs::path FolderBesideProgram(std::string_view name) {
    char* folder = SDL_GetBasePath();
    // SDL gives null when it can't tell; the path is then relative to the working directory.
    fs::path beside = fs::path(folder ? folder : "") / name;
    SDL_free(folder);
    return beside;
}

void Shutdown() { TheContent = {}; }

BundleCache& Cache() { return TheContent.Cache; }

std::vector<std::shared_ptr<const Catalogue>> Locators() {
    std::vector<std::shared_ptr<const Catalogue>> all;
    // Locate keeps this order, so the server's assets come before the folder's.
    for (auto& catalogue : {TheContent.OfServer, TheContent.OfFolder})
        if (catalogue)
            all.push_back(catalogue);
    return all;
}

std::vector<Location> Locate(std::string_view key, ResourceType type) {
    std::vector<Location> all;
    for (auto& catalogue : Locators())
        for (const Location& location : catalogue->Locate(key))
            if (type == ResourceType::Any || location->Type == type)
                all.push_back(location);
    return all;
}

std::string SubObjectOf(const AssetReference& reference) {
    size_t sign = PartSign(reference.Path);
    return sign == std::string::npos ? "" : reference.Path.substr(sign + 1);
}

std::string IdOf(const AssetReference& reference) {
    std::string name = AssetNameOf(reference);
    std::vector<Location> found = Locate(name, ResourceType::Asset);
    return found.empty() ? name : found[0]->Id;
}

std::vector<std::string> Paths(std::string_view folder, std::string_view ending) {
    std::set<std::string> paths;
    for (auto& catalogue : Locators())
        for (const Location& asset : catalogue->Assets())
            if (asset->InternalId.starts_with(folder) && asset->InternalId.ends_with(ending))
                paths.insert(asset->InternalId);
    return {paths.begin(), paths.end()};
}

}  // namespace Content

std::string AssetSource::Read() const { return From ? From->Read(Path) : ReadFile(Folder / Path); }

AssetSource SourceOf(const ResourceLocation& asset) {
    if (asset.Dependencies.empty())
        return {TheContent.Folder, nullptr, asset.InternalId};
    const BundleOptions& options = *asset.Dependencies[0]->Data;
    fs::path file = TheContent.Cache.FileOf(options);
    auto open = TheContent.OpenBundles.find(file);
    if (open == TheContent.OpenBundles.end()) {
        // Bundles whose file was removed are closed here, unless a running read still holds them.
        std::erase_if(TheContent.OpenBundles, [](auto& bundle) { return !fs::exists(bundle.first); });
        try {
            open = TheContent.OpenBundles.emplace(file, std::make_shared<Bundle>(file)).first;
        } catch (const DamagedBundle&) {
            TheContent.Cache.RemoveVersion(options.BundleName, options.Hash);
            throw;
        }
    }
    return {{}, open->second, asset.InternalId};
}

void RemoveDamaged(const std::shared_ptr<Bundle>& bundle) {
    // Compared by object, not by path, since a new bundle may already be open under the same path.
    const auto open = std::ranges::find_if(TheContent.OpenBundles, [&](auto& known) { return known.second == bundle; });
    if (open == TheContent.OpenBundles.end())
        return;  // another reader was quicker, and by now a whole one may lie there
    std::error_code none;
    fs::remove(open->first, none);
    TheContent.OpenBundles.erase(open);
}

static bool IsThere(const Location& asset) {
    // An asset in a folder has no dependencies, so all_of is true for it; one in a bundle needs
    // the other bundles as well as its own.
    return std::all_of(asset->Dependencies.begin(), asset->Dependencies.end(),
                       [](const Location& bundle) { return TheContent.Cache.Contains(*bundle->Data); });
}

bool Content::IsOnDevice(std::string_view key) {
    return std::ranges::any_of(Locate(AssetNameOf({std::string(key)}), ResourceType::Asset), IsThere);
}

static Location FindThere(std::string_view key) {
    std::vector<Location> found = Content::Locate(key, ResourceType::Asset);
    // A server's asset that isn't downloaded yet is passed over for the folder's, if there is one.
    auto there = std::find_if(found.begin(), found.end(), IsThere);
    if (there == found.end())
        throw ContentError(std::string(key) + (found.empty() ? ": there is no such asset" : ": must be downloaded first"));
    return *there;
}

std::string Content::Read(std::string_view key) {
    const AssetSource source = SourceOf(*FindThere(key));
    try {
        return source.Read();
    } catch (const DamagedBundle&) {
        RemoveDamaged(source.From);
        throw;
    }
}

Task<std::shared_ptr<std::vector<std::string>>> Content::ReadAside(std::vector<std::string> keys) {
    std::vector<AssetSource> sources;
    // Done before the work is handed over, as SourceOf changes OpenBundles without a lock. The
    // worker gets its own copies of the sources, which keep their bundles open.
    for (const std::string& key : keys)
        sources.push_back(SourceOf(*FindThere(key)));
    co_return co_await OnWorker([sources] {
        auto files = std::make_shared<std::vector<std::string>>();
        for (const AssetSource& source : sources)
            files->push_back(source.Read());
        return files;
    });
}
