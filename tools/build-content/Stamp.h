#pragma once
#include <cstdint>
#include <filesystem>
#include <string_view>

/// Changes whenever the file does.
uint64_t StampOf(const std::filesystem::path& file);
/// Leaves a file alone that holds these bytes already, or what is made from it would be made anew. Answers whether it wrote.
bool WriteIfChanged(const std::filesystem::path& file, std::string_view bytes);
uint64_t Mix(uint64_t stamp, std::string_view with);
inline uint64_t Mix(uint64_t stamp, uint64_t with) { return Mix(stamp, {reinterpret_cast<const char*>(&with), sizeof with}); }
