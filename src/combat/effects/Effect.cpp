/*
 * Holds the two steps that effects share: the roll for their chance and the visual on what they
 * hit.
 */
#include "combat/effects/Effect.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/TemplatePoolManager.h"
#include "combat/abilities/Ability.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/Unit.h"
#include "combat/visuals/EffectSpawning.h"
#include "engine/render/Locator.h"
#include "model/abilities/EffectData.h"
#include "model/battle/RandomManager.h"
#include "services/ServiceLocator.h"

bool Effect::DoApply() const {
    const float chance = EffectData.PercentChance(Context.SourceAbility ? Context.SourceAbility->AbilityPercentChanceDelta : 0);
    // A certain outcome uses up no random number. At 0.25 a number is drawn, and up to 0.25 it
    // succeeds.
    if (chance >= 1 || chance <= 0)
        return chance >= 1;
    return ServiceLocator::Get<RandomManager>()->Next01(RandomType::Combat) <= chance;
}

// A unit goes before a fixed position, and that before a map locator. Places are wrapped in a
// focus so that the visual has a target to sit on.
static TargetRef TargetOfVisual(const EffectContext& context) {
    if (context.Target)
        return context.Target;
    if (context.TargetPosition)
        return GroundPositionFocus::At(*context.TargetPosition);
    if (const Locator* locator = context.MapLocator())
        return GroundPositionFocus::At(locator->Position());
    return {};
}

void Effect::ApplyFX() const {
    const CastFXLocatorPair* fx = EffectData._targetApplyFx.get();
    if (!fx || !AssetReferenceUtility::IsValidKey(fx->_fx))
        return;
    TargetRef target = TargetOfVisual(Context);
    if (!target)
        return;
    const Unit* source = Context.Source.Get();
    // Without a living source the visual starts at the target itself and faces along the z axis.
    AssetReferenceUtility::SpawnVfx(fx, target.Get(), source ? source->Position() : target->Position(),
                                    source ? source->Forward() : Vec3(0, 0, 1), true, 1, 1, VFXPriority::Default);
}
