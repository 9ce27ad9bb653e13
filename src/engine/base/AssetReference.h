#pragma once
#include <compare>
#include <functional>
#include <string>

/// Points at a thing in `content/` by its path there. Whether it is loaded, engine/content knows.
struct AssetReference {
    std::string Path;

    auto operator<=>(const AssetReference&) const = default;
    bool HasPath() const { return !Path.empty(); }
};

template <> struct std::hash<AssetReference> {
    size_t operator()(const AssetReference& reference) const { return std::hash<std::string>{}(reference.Path); }
};
