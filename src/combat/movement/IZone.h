#pragma once
#include "engine/base/Math.h"

/// Ground that one had better leave: a hazard, or where a cast is about to land.
class IZone {
public:
    virtual ~IZone() = default;
    virtual bool InZone(Vec3 position, float radius, bool ignoreWarningTells) const = 0;
};
