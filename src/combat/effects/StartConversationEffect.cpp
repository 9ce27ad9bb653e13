/*
 * Announces the record's tag together with the source; with an empty tag it still plays its
 * visuals and succeeds.
 */
#include "combat/effects/StartConversationEffect.h"
#include "combat/units/Unit.h"
#include "combat/visuals/CombatFeedback.h"
#include "model/abilities/EffectData.h"
#include "services/ServiceLocator.h"

bool StartConversationEffect::Apply() {
    if (!DoApply())
        return false;
    if (!EffectData._tag.empty())
        ServiceLocator::Get<CombatFeedback>()->OnConversation.Invoke(EffectData._tag, Context.Source.Get());
    ApplyFX();
    return true;
}
