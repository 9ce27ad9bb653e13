#pragma once
#include "engine/base/Math.h"

class Unit;

/// Whatever can be aimed at, or have something float over it: a unit, a hazard, a point on the ground.
class ITargetable {
public:
    virtual ~ITargetable() = default;
    virtual Vec3 Position() const = 0;
    virtual float Radius() const = 0;
    virtual float Height() const = 0;
    virtual bool IsDestroyed() const = 0;
    /// Whether a circle on the ground overlaps it.
    virtual bool InRange(Vec3 point, float radius) const = 0;
    bool InRange(const Unit& target) const;

    Vec3 Top() const { return Position() + Vec3(0, Height(), 0); }
};
