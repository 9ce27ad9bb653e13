/*
 * Fails on a living target, so the visuals play only for the dead.
 */
#include "combat/effects/ResurrectEffect.h"
#include "combat/units/Unit.h"

bool ResurrectEffect::Apply() {
    if (!DoApply() || !Context.Target || Context.Target->IsAlive())
        return false;
    ApplyFX();
    Context.Target->Resurrect();
    return true;
}
