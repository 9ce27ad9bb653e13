#pragma once
#include "engine/base/Ref.h"
#include <memory>
#include <vector>

class CastingState;
class Unit;
struct AbilityCommand;

/// An enemy's cast whose warning is on the ground, and who of one squad stands in it.
struct DangerZone {
    std::shared_ptr<AbilityCommand> Command;
    Ref<Unit> Enemy;
    std::vector<Ref<Unit>> AffectedUnits;

    /// Nothing once even the enemy's remains have gone.
    CastingState* EnemyCastingState() const;
};
