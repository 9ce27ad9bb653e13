/*
 * Finishes a living target whose normalized health does not exceed the global threshold.
 */
#include "combat/effects/ExecuteEffect.h"
#include "assets/ClientStaticDataManager.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/Unit.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "services/ServiceLocator.h"

bool ExecuteEffect::Apply() {
    if (!DoApply() || !Context.Target)
        return false;
    Unit& target = *Context.Target;
    // Immunity is consulted before health, so it can trigger even on a target too healthy to
    // execute.
    if (!target.IsAlive() || target.Buffs->CheckAndTriggerImmunity(*this))
        return false;
    const CombatGlobalsData& globals = *ServiceLocator::Get<ClientStaticDataManager>()->Globals()->_combatGlobals;
    // Equality still qualifies: with a threshold of 0.25, a quarter of full health is low enough.
    if (target.HitPointsStat()->NormalizedValue() > globals._defaultExecuteEffectHPThreshold)
        return false;
    return target.RecieveExecuteEffect();
}
