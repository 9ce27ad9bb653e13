/*
 * Ends the active hazards that Matches accepts, and fails without visuals if there are none.
 */
#include "combat/effects/RemoveAuraEffect.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/units/Unit.h"
#include "model/abilities/EffectData.h"
#include "services/ServiceLocator.h"

bool RemoveAuraEffect::Apply() {
    if (!Context.Target)
        return false;
    // Matches are collected before the first End, so a change to the manager's active list cannot
    // upset the walk.
    HazardManager::Hazards auras;
    std::ranges::copy_if(ServiceLocator::Get<HazardManager>()->ActiveHazards(), std::back_inserter(auras),
                         [&](const auto& hazard) { return Matches(*hazard); });
    if (auras.empty())
        return false;
    for (const auto& aura : auras)
        aura->End();
    ApplyFX();
    return true;
}

// Attachment to this very target is required even when the hazard's kind is listed.
bool RemoveAuraEffect::Matches(const Hazard& hazard) const {
    const auto& kinds = EffectData._hazards.list;
    auto isItsKind = [&](const HazardDataReference& kind) { return kind.Data() == hazard.Data(); };
    return hazard.AttachToTarget() == Context.Target.Get() && (kinds.empty() || std::ranges::any_of(kinds, isItsKind));
}
