#pragma once
#include "engine/base/Math.h"
#include <string>
#include <string_view>
#include <vector>

/// One picture in a sheet's file, which is any number of these in a row.
struct PictureEntry {
    std::string Name;
    glm::ivec2 Size{0};
    std::string_view Png;  // in the file's text

    std::string ToText() const;
    /// Throws a std::runtime_error when it is no such file.
    static std::vector<PictureEntry> ReadAll(std::string_view file);
};
