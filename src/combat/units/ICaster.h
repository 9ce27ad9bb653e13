#pragma once
#include "engine/base/Math.h"
#include "engine/base/Ref.h"

class Unit;

/// What an effect is cast from: a unit, a projectile, or a stand-in that only measures.
class ICaster {
public:
    virtual ~ICaster() = default;
    virtual Vec3 Position() const = 0;
    virtual Vec3 Forward() const = 0;
    /// On whose behalf it acts: perhaps remains, perhaps nobody.
    virtual Unit* Source() const = 0;
    /// Whom the current chain of casts has hit. Not every caster keeps such a list.
    virtual const std::vector<Ref<Unit>>* PreviousTargets() const = 0;
    virtual float Scale() const = 0;
};
