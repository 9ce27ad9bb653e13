/*
 * Answers questions about a cast from its context, with a neutral value where no ability stands
 * behind it.
 */
#include "combat/effects/EffectContext.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/units/LocatorSet.h"
#include "services/ServiceLocator.h"

// The sum stops at the limits of int instead of wrapping round.
void EffectContextStatTracker::TrackStat(StatType stat, int amount) { AddSaturating(_stats[stat], amount); }
int EffectContextStatTracker::AppliedTotalAmount(StatType stat) const { return _stats.Get(stat); }

const AbilityData* EffectContext::SourceAbilityData() const { return SourceAbility ? SourceAbility->Data() : nullptr; }
std::string EffectContext::SourceAbilityId() const { return SourceAbility ? SourceAbility->Data()->_guid : ""; }

float EffectContext::SourceAbilityLevelEffectValue() const {
    // Without an ability this is 1, whereas the override below falls back to 0.
    return SourceAbility ? SourceAbility->AbilityLevelEffectValueDelta : 1;
}

float EffectContext::SourceAbilityBuffStatModifierOverride() const {
    return SourceAbility ? SourceAbility->BuffStatModifierOverride : 0;
}

Locator* EffectContext::MapLocator() const {
    const LocatorSet* locators = ServiceLocator::Get<EncounterManager>()->SceneLocators.Get();
    Locator* locator = nullptr;
    // The same tag and seed pick the same locator on each call. Nothing comes back if the scene
    // has no locator set or the set finds no match.
    return locators && locators->TryGetRandomLocator(MapLocatorTag, RandomSeed, locator) ? locator : nullptr;
}
