#include "combat/effects/EventParameterEffect.h"
#include "battle/encounters/EncounterManager.h"
#include "core/services/ServiceLocator.h"
#include "model/abilities/EffectData.h"

bool EventParameterEffect::Apply() {
    if (!DoApply() || EffectData._eventParameter.empty())
        return false;
    ServiceLocator::Get<EncounterManager>()->UpdateParameter(EffectData._eventParameter, EffectData._eventParameterValue);
    return true;
}
