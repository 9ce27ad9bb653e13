/*
 * Sets the taunter's threat to the taunted unit's highest value plus the record's surplus.
 */
#include "combat/effects/TauntEffect.h"
#include "combat/ai/ThreatTable.h"
#include "combat/units/Unit.h"
#include "model/abilities/EffectData.h"

bool TauntEffect::Apply() {
    if (!DoApply() || !Context.Target || !Context.Source)
        return false;
    ApplyFX();
    Ref<Unit> taunted = Context.Target, taunter = Context.Source;
    // An effect on the source reverses the roles: the target then taunts the source.
    if (EffectData._targetType == EffectTargetType::Source)
        std::swap(taunted, taunter);
    int threat = taunted->ThreatTable->HighestThreatValue();
    AddSaturating(threat, EffectData._tauntThreatSurplus);
    taunted->ThreatTable->SetThreat(UnitOrRemains(taunter), threat);
    return true;
}
