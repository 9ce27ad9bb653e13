/*
 * Finds the enemy's casting state, or null without an enemy.
 */
#include "combat/movement/DangerZone.h"
#include "combat/units/Unit.h"

CastingState* DangerZone::EnemyCastingState() const {
    const Unit* enemy = UnitOrRemains(Enemy);
    return enemy ? enemy->CastingState() : nullptr;
}
