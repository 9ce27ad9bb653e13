#pragma once
#include "engine/base/Math.h"
#include "engine/base/Random.h"

namespace RandomUtility {

/// Between x and y, both included. Not for what a battle's outcome depends on.
inline float RandomInRange(Vec2 minMax, Random& source = Random::Unseeded()) {
    return minMax.x + (minMax.y - minMax.x) * float(source.NextDouble());
}

}  // namespace RandomUtility
