/*
 * Writes the record's value into the encounter parameter that it names, and fails without an
 * update when the name is empty.
 */
#include "combat/effects/EventParameterEffect.h"
#include "battle/encounters/EncounterManager.h"
#include "model/abilities/EffectData.h"
#include "services/ServiceLocator.h"

bool EventParameterEffect::Apply() {
    if (!DoApply() || EffectData._eventParameter.empty())
        return false;
    ServiceLocator::Get<EncounterManager>()->UpdateParameter(EffectData._eventParameter, EffectData._eventParameterValue);
    return true;
}
