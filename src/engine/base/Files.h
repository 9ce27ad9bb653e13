#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>

/// The message names the file.
struct FileError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Throws a FileError, as WriteFile does.
std::string ReadFile(const std::filesystem::path& path);
/// Under another name first: whoever reads it meanwhile sees the old file or the new one.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);
