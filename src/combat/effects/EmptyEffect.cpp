/*
 * Plays the effect's visuals once the shared DoApply check passes.
 */
#include "combat/effects/EmptyEffect.h"

bool EmptyEffect::Apply() {
    if (!DoApply())
        return false;
    ApplyFX();
    return true;
}
