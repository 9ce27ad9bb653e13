#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Whatever can be aimed at, or have something float over it.
class ITargetable : public Component {
public:
    virtual Vec3 Position() const = 0;
    virtual float Radius() const = 0;
    virtual float Height() const = 0;

    Vec3 Top() const { return Position() + Vec3(0, Height(), 0); }
};
