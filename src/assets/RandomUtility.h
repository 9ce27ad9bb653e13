#pragma once
#include "engine/base/Math.h"
#include "engine/base/Random.h"

namespace RandomUtility {

/// Between x and y, both included.
inline float RandomInRange(Vec2 minMax, Random& source = Random::Default()) {
    return minMax.x + (minMax.y - minMax.x) * float(source.NextDouble());
}

}  // namespace RandomUtility
