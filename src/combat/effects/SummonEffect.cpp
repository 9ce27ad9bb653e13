/*
 * Chooses one place for the whole group and asks the unit manager to spawn the record's entries
 * there. FindPlace prefers an aimed point, then a map locator, then the target's position, and the
 * first entry alone decides radius and rotation. Success means that at least one unit was spawned.
 */
#include "combat/effects/SummonEffect.h"
#include "combat/units/Unit.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Ground.h"
#include "engine/navigation/NavMesh.h"
#include "engine/render/Locator.h"
#include "engine/scene/Object.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/EffectData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

static float RadiusOf(const UnitWrapperData& entry) { return entry._unit ? entry._unit->_radius : 0; }

bool SummonEffect::Apply() {
    if (!DoApply())
        return false;
    // The visuals come before the search for a place, so they play even if that search fails.
    ApplyFX();
    const std::vector<UnitWrapperData>& entries = EffectData._spawnUnitList._unitList;
    // The list must not be empty, since at(0) throws otherwise.
    std::optional<Place> place = FindPlace(entries.at(0));
    if (!place) {
        Log::Error("can't find location to spawn unit for ability " + Origin());
        return false;
    }
    Unit* source = UnitOrRemains(Context.Source);
    std::optional<int> level = source ? std::optional(source->CurrentLevel) : std::nullopt;
    return !ServiceLocator::Get<UnitManager>()
                ->SpawnUnits(entries, place->Position, place->Rotation, place->Radius, place->SkipsCenter, level, nullptr, true,
                             ArePlayerControlled(), source)
                .empty();
}

std::optional<SummonEffect::Place> SummonEffect::FindPlace(const UnitWrapperData& entry) const {
    if (Context.TargetPosition)
        return PlaceAtAimedPoint(entry);
    Place place;
    if (!Context.MapLocatorTag.empty()) {
        const Locator* locator = Context.MapLocator();
        // A tag whose locator is not found fails the summon; it does not fall back to the target.
        if (!locator)
            return {};
        // The ring leaves room for both bodies: a target radius of 1.5 and a unit radius of 0.5
        // give 2.
        place = {locator->Position(), locator->Rotation()};
    } else if (const Unit* target = Context.Target.Get())
        place = {target->Position(), target->Owner().Rotation(), target->Radius() + RadiusOf(entry),
                 EffectData._skipSpawnInMiddle};
    else
        return {};
    MatchCaster(entry, place);
    return place;
}

SummonEffect::Place SummonEffect::PlaceAtAimedPoint(const UnitWrapperData& entry) const {
    Place place{*Context.TargetPosition};
    MatchCaster(entry, place);
    if (const Unit* aimedAt = Context.AimingTargets.empty() ? nullptr : Context.AimingTargets.front().AsUnit()) {
        place.Radius = aimedAt->Radius() + RadiusOf(entry);
        // Uses the aimed point as given, before the correction below can move it.
        if (entry._rotation == UnitWrapperRotationType::TowardsTarget)
            place.Rotation = Facing(aimedAt->Position() - place.Position);
    }
    // Off the mesh, the point keeps its x and z but takes the source's height. Otherwise a blocked
    // path from the source pulls the point back to where the ray was stopped.
    if (const Unit* source = Context.Source.Get()) {
        if (EffectData._allowOffNavMesh)
            place.Position.y = source->Position().y;
        else if (NavMesh::RayHit hit = NavMesh::Raycast(source->Position(), place.Position); hit.Blocked)
            place.Position = hit.Position;
    }
    if (const Locator* locator = entry._rotation == UnitWrapperRotationType::Default ? Context.MapLocator() : nullptr)
        place.Rotation = locator->Rotation();
    return place;
}

void SummonEffect::MatchCaster(const UnitWrapperData& entry, Place& place) const {
    if (const Unit* source = UnitOrRemains(Context.Source); source && entry._rotation == UnitWrapperRotationType::MatchCaster)
        place.Rotation = Facing(source->Forward());
}

/// All are, if one is.
bool SummonEffect::ArePlayerControlled() const {
    // An entry counts as the player's when it is an ally of a player's unit or a non-ally of any
    // other source. Entries without a unit are logged and ignored.
    const Unit* source = UnitOrRemains(Context.Source);
    const bool sourceIsPlayers = source && source->PlayerControlled;
    bool playerControlled = false;
    for (const UnitWrapperData& entry : EffectData._spawnUnitList._unitList) {
        if (!entry._unit)
            Log::Error("null unit in summon effect for ability " + Origin());
        else
            playerControlled |= (entry._affiliation == TargetAffiliation::Ally) == sourceIsPlayers;
    }
    return playerControlled;
}

std::string SummonEffect::Origin() const {
    const AbilityData* ability = Context.SourceAbilityData();
    const Unit* source = UnitOrRemains(Context.Source);
    return (ability ? ability->_guid : "") + " from " + (source ? source->Owner().Name() : "");
}
