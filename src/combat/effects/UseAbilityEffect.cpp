/*
 * Finds or creates the chained ability on a living target and asks the target's strategy driver to
 * execute it. Forcing skips the usage conditions and is passed to the driver, whose answer becomes
 * the result.
 */
#include "combat/effects/UseAbilityEffect.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/units/Unit.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/EffectData.h"

bool UseAbilityEffect::Apply() {
    if (!DoApply() || !Context.Target || !Context.Target->IsAlive() || !EffectData._chainAbility)
        return false;
    Unit& target = *Context.Target;
    const bool forces = EffectData._forceInterruptCurrentAction;
    auto ability = target.FindOrCreateAbilityByData(EffectData._chainAbility, Context.SourceAbility.get());
    if (!forces && !UnitStrategyDriver::CheckAbilityUsageConditions(*ability, target))
        return false;
    return target.StrategyDriver->TryExecuteAbility(ability, forces, false);
}
