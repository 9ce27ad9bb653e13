/*
 * Launches the chosen projectile records from a place worked out for the caster.
 * ProjectileEffect::Apply checks that there is someone to launch and something to aim at, then
 * GetSpawnPosition gives the start, and Projectile::Initialize takes over.
 */
#include "combat/abilities/ProjectileEffect.h"
#include "combat/abilities/Projectile.h"
#include "combat/effects/ChooseRecords.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/Unit.h"
#include "engine/render/Figure.h"
#include "model/abilities/ProjectileData.h"

// `Position` is where the flight is reckoned from, `SeenFrom` where the visual starts. They differ
// only for a locator on a figure.
struct LaunchPoint {
    Vec3 Position, SeenFrom;
};

/// A locator on a weapon moves with its bearer's pose, which goes by frames: the flight begins where it is at rest.
static LaunchPoint GetSpawnPosition(const EffectContext& context, const std::string& locatorTag) {
    const Unit* source = UnitOrRemains(context.Source);
    Locator* locator = nullptr;
    // The locator is used only if the caster is a unit. If a projectile is the caster, its own
    // position is taken.
    if (!locatorTag.empty() && context.Caster.AsUnit() && source && source->Locators &&
        source->Locators->TryGetLocator(locatorTag, locator) && locator) {
        const auto* figure = locator->Owner().GetInParents<Figure>();
        return {figure ? figure->RestingPlaceOf(locator->Owner()) : locator->Position(), locator->Position()};
    }
    // Needs a caster or a source, at least as remains; Apply checks this before the call.
    const Vec3 position = context.Caster ? context.Caster->Position() : source->Position();
    return {position, position};
}

bool ProjectileEffect::Apply() {
    if (!DoApply())
        return false;
    const auto records = ChooseRecords(EffectData._projectiles);
    // One copy for the whole launch. The projectiles own it together, so it outlives this effect
    // for as long as one of them flies.
    const auto context = std::make_shared<EffectContext>(Context);
    for (const ProjectileData* record : *records) {
        if (EffectData._targetType == EffectTargetType::Source) {
            std::swap(context->Target, context->Source);
            context->Caster = context->Source;
        }
        if (!context->Caster && !UnitOrRemains(context->Source))
            return false;
        if (!UnitOrRemains(context->Target) && !context->TargetPosition && context->MapLocatorTag.empty())
            return false;
        const LaunchPoint from = GetSpawnPosition(*context, EffectData._projectileSpawnLocator);
        std::make_shared<Projectile>()->Initialize(context, record, EffectData._projectileTargetType, from.Position,
                                                   from.SeenFrom);
    }
    return true;
}
