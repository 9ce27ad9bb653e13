#pragma once
#include "engine/content/Hash128.h"
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

/// What a bundle is asked for by.
struct BundleOptions {
    std::string BundleName;
    Hash128 Hash;
    int64_t Size = 0;
};

enum class ResourceType { Any, Asset, Bundle };

struct ResourceLocation;
using Location = std::shared_ptr<const ResourceLocation>;

/// Where an asset or a bundle is found. Whoever holds one can use it after the catalogue was replaced.
struct ResourceLocation {
    ResourceType Type = ResourceType::Asset;
    std::string InternalId;              // an asset's path in the content; a bundle's file on the server
    std::string Key;                     // an asset's path without its ending, a bundle's name
    std::string Id;                      // 32 digits for assets that code names so; otherwise the key
    std::optional<BundleOptions> Data;   // a bundle's
    std::vector<Location> Dependencies;  // the bundle that an asset lies in, then those that it needs; nothing in a folder
};

/// What there is, and where. Assets are found by key, by path, by id and by their bundle's labels.
class Catalogue {
public:
    /// Throws ContentError with the line.
    static std::shared_ptr<const Catalogue> Parse(const std::string& name, std::string_view text);
    /// The files of a built folder.
    static std::shared_ptr<const Catalogue> OfFolder(const std::filesystem::path& built);
    /// "icons/castle" of "icons/castle.png"
    static std::string_view KeyOf(std::string_view path);
    /// Whether the path stays below the folder that it counts from.
    static bool IsInside(std::string_view path);
    static bool IsBundleName(std::string_view name);

    const std::string& Name() const { return _name; }
    /// Every asset's key, then the labels.
    const std::vector<std::string>& Keys() const { return _keys; }
    const std::vector<Location>& Locate(std::string_view key) const;
    /// In the order of their paths.
    const std::vector<Location>& Assets() const { return _assets; }

private:
    struct Hasher : std::hash<std::string_view> {
        using is_transparent = void;
    };
    void Add(Location asset);

    std::string _name;
    std::vector<std::string> _keys;
    std::vector<Location> _assets;
    std::unordered_map<std::string, std::vector<Location>, Hasher, std::equal_to<>> _byKey;
};

/// A bundle as the catalogue's text describes it.
struct BundleEntry {
    struct Asset {
        std::string Path, Id;
    };
    BundleOptions Options;
    std::string Labels, Needs;  // the other bundles whose templates its own use; both with blanks between them
    std::vector<Asset> Assets;

    std::string FileName() const { return Options.BundleName + "_" + Options.Hash.ToText() + ".bundle"; }
};
std::string WriteCatalogue(const std::vector<BundleEntry>& bundles);

/// The ids that a content folder's ids.xml gives to assets, by their keys.
std::unordered_map<std::string, std::string> ReadIds(const std::filesystem::path& content);
