#pragma once
#include <compare>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

/// Tells versions of a file apart: the first half of its SHA-256.
struct Hash128 {
    uint64_t High = 0, Low = 0;

    auto operator<=>(const Hash128&) const = default;
    /// 32 lower-case hexadecimal digits.
    std::string ToText() const;
    /// False, and `hash` untouched, for anything else.
    static bool Parse(std::string_view text, Hash128& hash);

    static Hash128 Of(std::string_view bytes);
    static Hash128 OfFile(const std::filesystem::path& file);
};
