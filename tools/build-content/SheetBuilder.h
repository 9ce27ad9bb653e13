#pragma once
#include "BuildCache.h"
#include "Still.h"
#include <functional>
#include <map>

/// Makes "pictures/things.sheet" of "stills/things.xml". A still is drawn only when the cache has none of all that it shows.
class SheetBuilder {
public:
    using Drawing = std::function<void(const std::vector<const Still*>&, const std::function<void(size_t, std::string)>&)>;

    /// `built` holds all other content already. `engine` is the folder of the engine's sources, for its shaders.
    SheetBuilder(std::filesystem::path built, const std::filesystem::path& engine, BuildCache cache, Drawing draw);

    /// Answers how many stills it drew.
    int Build();

private:
    struct Sheet {
        std::string Name;  // "pictures/things"
        std::vector<Still> Stills;
    };

    uint64_t StampOfSources() const;
    std::vector<Sheet> ReadSheets() const;
    uint64_t KeyOf(const Still& still) const;
    /// Of what elements of the canvas take from elsewhere.
    uint64_t HashOfLooks(const Element& element, uint64_t seed) const;
    int Write(const Sheet& sheet);

    std::filesystem::path _built;
    BuildCache _cache;
    Drawing _draw;
    uint64_t _worldShaders, _canvasShaders;
    Element _styles;
    std::map<std::string, uint64_t> _keys;  // of the pictures that are done
};
