#pragma once
#include "engine/content/Catalogue.h"

/// The downloaded bundles on the device: a folder for each bundle's name, with its versions.
class BundleCache {
public:
    BundleCache() = default;
    explicit BundleCache(std::filesystem::path folder)
        : _folder(std::move(folder)) {}

    const std::filesystem::path& Folder() const { return _folder; }
    /// The names of all bundles with a folder.
    std::vector<std::string> BundleNames() const;
    std::vector<Hash128> CachedVersions(const std::string& bundleName) const;
    bool Contains(const BundleOptions& bundle) const;
    int64_t SpaceOccupied() const;

    void RemoveVersion(const std::string& bundleName, const Hash128& hash);
    void RemoveAllVersions(const std::string& bundleName);
    void Clear();

    std::filesystem::path FileOf(const BundleOptions& bundle) const;
    /// Where a download grows until it is checked. It doesn't count as there.
    std::filesystem::path UnfinishedFileOf(const BundleOptions& bundle) const;
    /// Takes the unfinished file in, when size and hash are right. Throws ContentError, and removes it, when they aren't.
    void Accept(const BundleOptions& bundle) const;

private:
    std::filesystem::path _folder;
};
