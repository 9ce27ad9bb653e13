/*
 * Passes the negated value to UpdateCooldown on each of the target's abilities, so a value of 2
 * arrives there as -2.
 */
#include "combat/effects/ModifyCooldownsEffect.h"
#include "combat/abilities/Ability.h"
#include "combat/units/Unit.h"
#include "model/abilities/EffectData.h"

bool ModifyCooldownsEffect::Apply() {
    if (!DoApply() || !Context.Target)
        return false;
    ApplyFX();
    for (const auto& ability : Context.Target->Abilities())
        ability->AbilityInfo.UpdateCooldown(-EffectData.EffectValue(Context.SourceAbilityLevelEffectValue()));
    return true;
}
