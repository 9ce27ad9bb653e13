#pragma once
#include <filesystem>
#include <string>
#include <string_view>

/// Throws ContentError, as WriteFile does.
std::string ReadFile(const std::filesystem::path& path);
/// Under another name first: whoever reads it meanwhile sees the old file or the new one.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);
