/*
 * Kills a target that is still alive, then deregisters and destroys it if its data keeps corpses.
 * A target that was already dead goes straight to that second step.
 */
#include "combat/effects/DespawnEffect.h"
#include "combat/units/Unit.h"
#include "combat/units/UnitManager.h"
#include "engine/scene/Object.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

bool DespawnEffect::Apply() {
    if (!DoApply() || !Context.Target)
        return false;
    Unit& target = *Context.Target;
    if (target.IsAlive())
        target.Die();
    if (target.UnitData->_dontRemoveOnDeath) {
        ServiceLocator::Get<UnitManager>()->DeregisterUnit(&target);
        target.Owner().Destroy();
    }
    return false;
}
