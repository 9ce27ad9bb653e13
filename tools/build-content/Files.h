#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

std::string ReadFile(const std::filesystem::path& path);
/// Under another name first: whoever reads it meanwhile sees the old file or the new one.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);

/// Changes whenever the file does.
uint64_t StampOf(const std::filesystem::path& file);
uint64_t Mix(uint64_t stamp, std::string_view with);
inline uint64_t Mix(uint64_t stamp, uint64_t with) { return Mix(stamp, {reinterpret_cast<const char*>(&with), sizeof with}); }
