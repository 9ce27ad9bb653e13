#pragma once
#include "engine/content/Bundle.h"
#include "engine/content/Content.h"
#include <map>
#include <set>

// What the parts of engine/content share. Nobody else includes this.

/// A bundle on its way to the device, for everybody who needs it.
struct BundleDownload {
    DownloadStatus Bytes;
    Later<bool> Done;
};

/// An asset in memory, or on its way there.
struct LoadedAsset {
    std::string Path, Key, Part;
    std::type_index Type;
    std::shared_ptr<void> Object;
    std::shared_ptr<LoadedAsset> Sheet;  // held by a part
    int Holders = 0;
    bool Running = false;
    Later<bool> Ready;
};

inline struct ContentState {
    std::filesystem::path Folder;
    std::shared_ptr<const Catalogue> OfFolder, OfServer;
    Hash128 ServerHash;
    ContentServer Server;
    BundleCache Cache;
    Operation Initialization;
    std::map<std::string, std::shared_ptr<BundleDownload>> Downloads;
    std::map<std::filesystem::path, std::shared_ptr<Bundle>> OpenBundles;
    std::unordered_map<std::string, std::vector<std::shared_ptr<LoadedAsset>>> Assets;  // by key
    std::set<std::string> RequestedSheets;
} TheContent;

/// "sheets/Home" of "sheets/Home#shop"
std::string AssetNameOf(const AssetReference& reference);

/// Where an asset's bytes are. Any thread may read them.
struct AssetSource {
    std::filesystem::path Folder;
    std::shared_ptr<Bundle> From;
    std::string Path;

    std::string Read() const;
};
/// Throws when the asset must be downloaded first.
AssetSource SourceOf(const ResourceLocation& asset);
/// Kept in the cache, it would fail for ever.
void RemoveDamaged(const std::shared_ptr<Bundle>& bundle);

/// The bundles among the locations and their dependencies that aren't on the device.
std::vector<Location> MissingBundles(const std::vector<Location>& locations);
/// Joins the download when it runs already.
std::shared_ptr<BundleDownload> Download(const Location& bundle);
