#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

/// What took long to make, by a hash of all that it was made from. Every work tree and preset of a user shares it.
class BuildCache {
public:
    /// While one lives, whoever asks for the same name waits, in any process.
    class Lock {
    public:
        Lock(const BuildCache& cache, const std::string& name);
        Lock(const Lock&) = delete;
        ~Lock();

    private:
        int _file;
    };

    explicit BuildCache(std::filesystem::path folder);
    /// In the user's cache folder. Where that can't be written, in `otherwise`.
    static BuildCache OfUser(const std::filesystem::path& otherwise);

    std::optional<std::string> Find(uint64_t key) const;
    void Add(uint64_t key, std::string_view bytes) const;
    /// Removes what nobody has asked for in two weeks.
    void Trim() const;

private:
    std::filesystem::path _folder;
};
