#pragma once
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include <filesystem>
#include <unistd.h>

/// While it lives, what a player has stored on this machine has no say, and stays as it is.
struct ScratchDataFolder {
    ScratchDataFolder() { Device::SetDataFolder(Path); }
    ~ScratchDataFolder() {
        Preferences::Close();
        std::error_code ignored;
        std::filesystem::remove_all(Path, ignored);
    }

    static inline const std::filesystem::path Path =
        std::filesystem::temp_directory_path() / ("scratch-" + std::to_string(getpid()));
};
