#pragma once
#include "BuildCache.h"
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

/// Turns what a designer edits into the folder of files that the client reads. Writes only what changed.
class ContentBuilder {
public:
    /// `packages` is npm's folder, with the fonts and icons.
    ContentBuilder(std::filesystem::path content, std::filesystem::path packages, std::filesystem::path built, BuildCache cache);

    /// Answers how many files it wrote or removed. Throws ContentError; what was built before is still there then.
    int Build();

private:
    struct Source {
        std::string Path;
        uint64_t Stamp;  // changes with the file
    };
    struct Job {
        std::string Path;  // of what it writes
        uint64_t Stamp;    // of all that it is made from
        std::function<std::string()> Make;
    };

    void FindSources();
    uint64_t StampBelow(const std::string& folder) const;
    void AddJobs();
    void AddIcons();
    void AddFonts();
    /// Answers how many files it wrote. Jobs that fail are told together, and tried again next time.
    int Run(const std::vector<const Job*>& jobs);
    void ReadState();
    void WriteState(uint64_t stamp) const;

    std::filesystem::path _content, _packages, _built;
    BuildCache _cache;
    std::vector<Source> _sources;
    std::vector<Job> _jobs;
    std::map<std::string, uint64_t> _done;  // what was built, and from what
    uint64_t _lastStamp = 0;                // of everything, when a build last went through
};
