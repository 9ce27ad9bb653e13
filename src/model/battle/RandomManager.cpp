/*
 * Keeps one generator for each type of draw, all started from the same seed, so that more draws of
 * one type leave the sequences of the others as they were.
 */
#include "model/battle/RandomManager.h"

void RandomManager::Initialize(int seed) {
    _seed = seed;
    _randoms.assign(TYPES, Random(seed));
    _counts.fill(0);
}

Random& RandomManager::GetRandomByType(RandomType type) { return _randoms.at(size_t(type)); }

int RandomManager::Next(RandomType type, int min, int max) {
    int drawn = GetRandomByType(type).Next(min, max);
    _counts[size_t(type)]++;
    return drawn;
}

float RandomManager::Next01(RandomType type) { return float(GetRandomByType(type).NextDouble()); }
