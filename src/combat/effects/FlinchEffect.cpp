/*
 * Plays the visuals before Flinch, so they show even when Flinch returns false.
 */
#include "combat/effects/FlinchEffect.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/Unit.h"

bool FlinchEffect::Apply() {
    if (!DoApply() || !Context.Target || Context.Target->Buffs->CheckAndTriggerImmunity(*this))
        return false;
    ApplyFX();
    return Context.Target->Flinch();
}
