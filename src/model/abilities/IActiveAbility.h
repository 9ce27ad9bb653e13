/*
 * Lets code ask how a triggered ability is aimed, whom it chiefly targets and what it costs,
 * without knowing the concrete type.
 */
#pragma once
#include "model/abilities/TargetingFilter.h"

ENUM_IN("QLV.Units", ActiveAbilityAimType, FixedSelf, FixedSelfAoe, FixedSelfSquad, ConeOrLine, Summon, GroundTarget, UnitTarget,
        UnitTargetAoe)

/// An ability that the player aims and triggers.
struct IActiveAbility {
    // Virtual, so that an implementer can be deleted through this interface.
    virtual ~IActiveAbility() = default;
    virtual ActiveAbilityAimType AimType() const = 0;
    virtual TargetAffiliation PrimaryTargetType() const = 0;
    virtual int SquadManaPoolCost() const = 0;
};
