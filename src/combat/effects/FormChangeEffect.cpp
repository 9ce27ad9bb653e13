/*
 * Plays the visuals, then hands the target the record's form and reports success.
 */
#include "combat/effects/FormChangeEffect.h"
#include "combat/units/Unit.h"
#include "model/abilities/EffectData.h"

bool FormChangeEffect::Apply() {
    if (!DoApply() || !Context.Target)
        return false;
    ApplyFX();
    Context.Target->ReceiveFormChange(*this, EffectData._unitForm);
    return true;
}
