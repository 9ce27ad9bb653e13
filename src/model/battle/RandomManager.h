#pragma once
#include "engine/base/Fields.h"
#include "engine/base/Random.h"

/// What a battle draws for. A draw for one never moves another.
ENUM(RandomType, DungeonMapper, Combat, RoomExit, UnitSpawn, BuffRandomizer, TileSet)

/// Makes a battle come out the same from the same seed.
class RandomManager {
public:
    /// Starts all anew.
    void Initialize(int seed);
    int Seed() const { return _seed; }

    /// From `min` up to but not including `max`. Also a draw without a choice is one.
    int Next(RandomType type, int min, int max);
    /// From 0 to 1. Doesn't count.
    float Next01(RandomType type);
    /// For rules that draw by themselves. Doesn't count either.
    Random& GetRandomByType(RandomType type);
    int GetUsageCount(RandomType type) const { return _counts[size_t(type)]; }

private:
    static constexpr size_t TYPES = 6;

    int _seed = 0;
    std::vector<Random> _randoms;  // by type
    std::array<int, TYPES> _counts{};
};
