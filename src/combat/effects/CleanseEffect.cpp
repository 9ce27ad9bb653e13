/*
 * Takes off the listed buffs first, then those with the record's tag. Only a record with neither
 * list nor tag clears everything that can be removed, and that counts as success even on a unit
 * without buffs.
 */
#include "combat/effects/CleanseEffect.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/Unit.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/EffectData.h"

bool CleanseEffect::Apply() {
    if (!DoApply() || !Context.Target)
        return false;
    ApplyFX();
    BuffSimulation& buffs = *Context.Target->Buffs;
    bool removedListed = false;
    for (const BuffDataReference& data : EffectData._buffs.list)
        removedListed |= buffs.RemoveBuffsOfType(data);
    if (!EffectData._tag.empty())
        return RemoveTagged(buffs);
    if (!EffectData._buffs.list.empty())
        return removedListed;
    buffs.RemoveBuffs();
    return true;
}

/// Even those that are marked as not removable.
bool CleanseEffect::RemoveTagged(BuffSimulation& buffs) const {
    // The matches are gathered first, because each removal changes the unit's own list.
    BuffSimulation::BuffList tagged;
    buffs.GetBufsfByTag(tagged, EffectData._tag);
    for (const auto& buff : tagged)
        buffs.RemoveBuff(buff);
    return !tagged.empty();
}
