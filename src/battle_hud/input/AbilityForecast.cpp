#include "battle_hud/input/AbilityForecast.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/units/DummyCaster.h"
#include "combat/units/UnitManager.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/abilities/WalkedPath.h"
#include "services/ServiceLocator.h"

std::vector<Unit*> AbilityForecast::GatherAffectedUnits(const Unit& caster, const Ability& ability,
                                                        const std::vector<TargetRef>& aimedTargets, std::optional<Vec3> point,
                                                        bool isDetached) {
    std::vector<Unit*> aimed;
    for (const TargetRef& target : aimedTargets)
        if (ability.RequiresTargets() && target.AsUnit())
            aimed.push_back(target.AsUnit());
    const AbilityData& data = *ability.Data();
    Payloads payloads = AbilityUtils::AllPayloads(data);
    payloads.erase(payloads.begin(), payloads.begin() + std::ssize(data._abilityPrecastPayloads));

    AbilityForecast forecast;
    forecast._aimType = ability.ActiveAbilityData->AimType();
    forecast._point = point;
    forecast._isDetached = isDetached;
    forecast.Walk(caster, payloads, aimed, {&data});
    return std::move(forecast._units);
}

float AbilityForecast::GetAimRange(const Ability& ability) {
    const AbilityData& data = *ability.Data();
    return data._dashToTarget ? std::max(ability.AimTargetRange, data._maxDashDistance) : ability.AimTargetRange;
}

void AbilityForecast::Walk(const ICaster& caster, const Payloads& payloads, const std::vector<Unit*>& aimed,
                           const WalkedPath& path) {
    for (const AbilityPayload* payload : payloads) {
        const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(*payload);
        if (targeting && targeting->_targetType != TargetingType::Self)
            AddTargeted(caster, *payload, payloads);
        else if (!aimed.empty())
            for (Unit* unit : aimed)
                Add(unit);
        else if (payload->_abilityEffect)
            AddEffect(caster, *payload->_abilityEffect, path);
    }
}

void AbilityForecast::AddTargeted(const ICaster& caster, const AbilityPayload& payload, const Payloads& payloads) {
    const AbilityTargeting& targeting = *payload._abilityTargeting;
    const Vec3 aim = _point.value_or(caster.Position() + caster.Forward());
    Vec3 origin = aim;
    if (_aimType == ActiveAbilityAimType::ConeOrLine)
        origin = AbilityUtils::GetOriginPositionForConeAttack(caster.Position(), payload, payloads, aim, caster.Scale(), false);
    else if (!_isDetached)
        origin = CasterUtils::GetOriginPosition(caster, targeting, aim, 0, 0);
    for (Unit* unit : CasterUtils::GatherTargets(caster, targeting, aim, origin))
        Add(unit);
}

template <class List> static auto* FirstOf(const List& records) {
    return records.list.empty() ? nullptr : records.list.front().Data();
}

void AbilityForecast::AddEffect(const ICaster& caster, const EffectData& effect, const WalkedPath& path) {
    const EffectType type = effect._effectType;
    if (const ProjectileData* projectile = FirstOf(effect._projectiles); projectile && type == EffectType::Projectile)
        AddProjectile(caster, *projectile, path);
    else if (type == EffectType::Hazard || type == EffectType::Aura) {
        if (const HazardData* hazard = FirstOf(effect._hazards))
            AddHazard(caster, *hazard);
    } else if (const AbilityData* chained = effect._chainAbility.Data(); chained && !path.Contains(chained))
        Walk(caster, AbilityUtils::AllPayloads(*chained), {}, path.Then(chained));
}

void AbilityForecast::AddProjectile(const ICaster& caster, const ProjectileData& projectile, const WalkedPath& path) {
    if (path.Contains(&projectile))
        return;
    DummyCaster arrived;
    arrived.SetPosition(_point.value_or(caster.Position()));
    arrived.SetSource(caster.Source());
    arrived.SetScale(caster.Scale());
    arrived.SetForward(caster.Forward());
    Payloads payloads;
    for (const AbilityPayload& payload : projectile._payloads)
        payloads.push_back(&payload);
    Walk(arrived, payloads, {}, path.Then(&projectile));
}

void AbilityForecast::AddHazard(const ICaster& caster, const HazardData& hazard) {
    const Vec3 center = _point.value_or(caster.Position());
    for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
        if (!unit->IsDestroyed() && unit->IsAlive() &&
            UnitManager::MatchesAffiliation(*caster.Source(), *unit, hazard._hazardFilter) &&
            AbilityUtils::DistanceToTarget(*unit, center) < hazard.GetRadius(caster.Scale()))
            Add(unit);
}

void AbilityForecast::Add(Unit* unit) {
    if (!std::ranges::count(_units, unit))
        _units.push_back(unit);
}
