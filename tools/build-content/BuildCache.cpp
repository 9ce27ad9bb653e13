/*
 * Keeps finished work as plain files in one folder, each named by its key in decimal, and takes a
 * file's modification time as the time it was last asked for. Find renews that time and Trim
 * deletes by it. Locks are files in the same folder.
 */
#include "BuildCache.h"
#include "engine/base/Files.h"
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace fs = std::filesystem;

BuildCache::Lock::Lock(const BuildCache& cache, const std::string& name)
    : _file(open((cache._folder / (name + ".lock")).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    flock(_file, LOCK_EX);  // without it, work is only done twice
}

// Closing gives the flock up, and the system does the same when the process dies, so a crashed
// build leaves nobody waiting.
BuildCache::Lock::~Lock() { close(_file); }

BuildCache::BuildCache(fs::path folder)
    : _folder(std::move(folder)) {
    fs::create_directories(_folder);
}

BuildCache BuildCache::OfUser(const fs::path& otherwise) {
    const char *caches = std::getenv("XDG_CACHE_HOME"), *home = std::getenv("HOME");
    // An empty XDG_CACHE_HOME counts as unset.
    const fs::path all = caches && *caches ? fs::path(caches)
                         : home            ? fs::path(home) / ".cache"
                                           : otherwise,
                   folder = all / "gravemoor-build";
    std::error_code ignored;
    fs::create_directories(folder, ignored);
    return BuildCache(access(folder.c_str(), W_OK) == 0 ? folder : otherwise);
}

std::optional<std::string> BuildCache::Find(uint64_t key) const {
    const fs::path file = _folder / std::to_string(key);
    std::error_code missing;
    // Setting the time also tests for the file: where there is none, the error becomes nullopt.
    fs::last_write_time(file, fs::file_time_type::clock::now(), missing);
    return missing ? std::nullopt : std::optional(ReadFile(file));
}

void BuildCache::Add(uint64_t key, std::string_view bytes) const { WriteFile(_folder / std::to_string(key), bytes); }

void BuildCache::Trim() const {
    const auto oldest = fs::file_time_type::clock::now() - std::chrono::weeks(2);
    std::error_code gone;  // another build may be trimming too
    for (const fs::directory_entry& entry : fs::directory_iterator(_folder))
        if (auto used = entry.last_write_time(gone); !gone && used < oldest)
            fs::remove(entry.path(), gone);
}
