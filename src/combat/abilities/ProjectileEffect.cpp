#include "combat/abilities/ProjectileEffect.h"
#include "combat/abilities/Projectile.h"
#include "combat/effects/ChooseRecords.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/Unit.h"
#include "model/abilities/ProjectileData.h"

static Vec3 GetSpawnPosition(const EffectContext& context, const std::string& locatorTag) {
    const Unit* source = UnitOrRemains(context.Source);
    Locator* locator = nullptr;
    if (!locatorTag.empty() && context.Caster.AsUnit() && source && source->Locators &&
        source->Locators->TryGetLocator(locatorTag, locator) && locator)
        return locator->Position();
    return context.Caster ? context.Caster->Position() : source->Position();
}

bool ProjectileEffect::Apply() {
    if (!DoApply())
        return false;
    const auto records = ChooseRecords(EffectData._projectiles);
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
        std::make_shared<Projectile>()->Initialize(context, record, EffectData._projectileTargetType,
                                                   GetSpawnPosition(*context, EffectData._projectileSpawnLocator));
    }
    return true;
}
