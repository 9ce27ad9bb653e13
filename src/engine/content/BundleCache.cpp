/*
 * Keeps downloaded bundles as folder/name/hash, so the directory tree is the only record of what
 * is there. A download grows under an unfinished name in the same folder, and Accept checks it and
 * renames it into place. Listing names and versions passes over a folder that can't be opened,
 * while SpaceOccupied throws.
 */
#include "engine/content/BundleCache.h"
#include "engine/content/ContentError.h"
#include <algorithm>
#include <unistd.h>

namespace fs = std::filesystem;

static const char UNFINISHED[] = ".part";

std::vector<std::string> BundleCache::BundleNames() const {
    std::vector<std::string> names;
    std::error_code none;
    for (auto& entry : fs::directory_iterator(_folder, none))
        if (entry.is_directory())
            names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

std::vector<Hash128> BundleCache::CachedVersions(const std::string& bundleName) const {
    std::vector<Hash128> versions;
    std::error_code none;
    // The name becomes part of a path, so anything but a bundle's name gives an empty list.
    if (Catalogue::IsBundleName(bundleName))
        for (auto& entry : fs::directory_iterator(_folder / bundleName, none))
            if (Hash128 hash; Hash128::Parse(entry.path().filename().string(), hash))
                versions.push_back(hash);
    std::sort(versions.begin(), versions.end());
    return versions;
}

bool BundleCache::Contains(const BundleOptions& bundle) const {
    std::error_code none;
    // A failed file_size gives uintmax_t(-1), which a Size of -1 would match, hence the second
    // test. The hash isn't compared here; Accept does that.
    return fs::file_size(FileOf(bundle), none) == uintmax_t(bundle.Size) && !none;
}

int64_t BundleCache::SpaceOccupied() const {
    int64_t sum = 0;
    for (const std::string& name : BundleNames())
        for (auto& entry : fs::directory_iterator(_folder / name))
            sum += int64_t(entry.file_size());
    return sum;
}

void BundleCache::RemoveVersion(const std::string& bundleName, const Hash128& hash) {
    if (!Catalogue::IsBundleName(bundleName))
        return;
    std::error_code none;
    fs::remove(_folder / bundleName / hash.ToText(), none);
    fs::remove(_folder / bundleName, none);  // only when it is empty
}

void BundleCache::RemoveAllVersions(const std::string& bundleName) {
    for (const Hash128& hash : CachedVersions(bundleName))
        RemoveVersion(bundleName, hash);
}

void BundleCache::Clear() {
    std::error_code none;
    for (const std::string& name : BundleNames())
        fs::remove_all(_folder / name, none);
}

fs::path BundleCache::FileOf(const BundleOptions& bundle) const { return _folder / bundle.BundleName / bundle.Hash.ToText(); }

/// Another copy of the program may be fetching the same bundle.
fs::path BundleCache::UnfinishedFileOf(const BundleOptions& bundle) const {
    fs::path file = FileOf(bundle);
    // Gives hash.4711.part for process 4711: += adds no slash, and RemoveAbandoned knows the file
    // by its last ending.
    return file += "." + std::to_string(getpid()) + UNFINISHED;
}

/// What a program that was killed has left half done.
static void RemoveAbandoned(const fs::path& folder) {
    std::error_code none;
    // A recent write may mean that another process is still downloading, so only files untouched
    // for an hour go.
    auto longAgo = fs::file_time_type::clock::now() - std::chrono::hours(1);
    for (auto& entry : fs::directory_iterator(folder, none))
        if (entry.path().extension() == UNFINISHED && entry.last_write_time(none) < longAgo)
            fs::remove(entry, none);
}

void BundleCache::Accept(const BundleOptions& bundle) const {
    fs::path file = UnfinishedFileOf(bundle);
    std::error_code none;
    int64_t size = int64_t(fs::file_size(file, none));
    // A missing file has size -1 here and so counts as the wrong size. The hash, which depends on
    // the whole content, is only taken when the size fits.
    const char* fault = size != bundle.Size                    ? "has the wrong size"
                        : Hash128::OfFile(file) != bundle.Hash ? "has the wrong hash"
                                                               : nullptr;
    if (fault) {
        fs::remove(file, none);
        throw ContentError("the downloaded bundle " + bundle.BundleName + " " + fault);
    }
    // Both names lie in one folder, so the rename happens in one step and no reader finds half a
    // bundle.
    fs::rename(file, FileOf(bundle));
    RemoveAbandoned(file.parent_path());
}
