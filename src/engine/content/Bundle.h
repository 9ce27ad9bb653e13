#pragma once
#include "engine/content/ContentError.h"
#include <filesystem>
#include <mutex>
#include <string>
#include <vector>

/// What lies on the device isn't what was packed.
struct DamagedBundle : ContentError {
    using ContentError::ContentError;
};

/// A compressed file with many assets, kept open. Several threads may read at once.
class Bundle {
public:
    /// Throws DamagedBundle.
    explicit Bundle(std::filesystem::path file);
    Bundle(const Bundle&) = delete;
    ~Bundle();

    std::string Read(const std::string& path);

    /// Packs these files of `folder`. The same files always give the same bytes.
    static void Write(const std::filesystem::path& bundle, const std::filesystem::path& folder,
                      const std::vector<std::string>& paths);

private:
    std::filesystem::path _file;
    struct zip* _zip;
    std::mutex _lock;
};
