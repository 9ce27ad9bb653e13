/*
 * Places the chosen hazard records in the world. HazardEffect::Apply asks GetSpawnPosition for a
 * place for each record, and the new Hazard then hands itself to the hazard manager. The effect
 * counts as applied as soon as one record found a place.
 */
#include "combat/abilities/HazardEffect.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/Hazard.h"
#include "combat/effects/ChooseRecords.h"
#include "combat/units/Unit.h"
#include "engine/base/Ground.h"
#include "model/abilities/HazardData.h"

bool HazardEffect::Apply() {
    if (!DoApply())
        return false;
    bool anyPlaced = false;
    const auto records = ChooseRecords(EffectData._hazards);
    for (const HazardData* record : *records) {
        const std::optional<Vec3> position = GetSpawnPosition();
        if (!position)
            continue;
        // Only an aura gets a bearer; other hazards stay where they are laid, even when a target
        // gave the position.
        Unit* bearer = EffectData._effectType == EffectType::Aura ? Context.Target.Get() : nullptr;
        std::make_shared<Hazard>()->Initialize(Context, record, *position, bearer);
        anyPlaced = true;
    }
    return anyPlaced;
}

static Vec3 GroundUnder(const Unit& unit) { return AtHeight(unit.Position(), unit.GroundPosition.y); }

std::optional<Vec3> HazardEffect::GetSpawnPosition() const {
    const Unit *source = UnitOrRemains(Context.Source), *target = UnitOrRemains(Context.Target);
    // Remains that are destroyed give no place, and this is not logged as an error. A given target
    // position still counts.
    if (target && target->IsDestroyed() && !Context.TargetPosition)
        return {};
    if (EffectData._effectType == EffectType::Aura) {
        if (Context.Target)
            return target->Position();
    } else if (Context.TargetPosition)
        return source ? AtHeight(*Context.TargetPosition, source->GroundPosition.y) : *Context.TargetPosition;
    else if (!Context.MapLocatorTag.empty()) {
        const std::optional<Vec3> found = AbilityUtils::GetWorldPosFromMapLocatorTag(Context.MapLocatorTag, Context.RandomSeed);
        // An unknown locator falls back to the ground under the source. Without a source the
        // result stays empty, and Apply skips the record.
        return found || !source ? found : GroundUnder(*source);
    } else if (target)
        return GroundUnder(*target);
    const AbilityData* ability = Context.SourceAbilityData();
    Log::Error("Hazard " + (ability ? ability->_guid : "") + " attempted to spawn but no target or target position providied.");
    return {};
}
