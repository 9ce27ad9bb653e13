/*
 * Walks from an ability to the buffs it can bring and appends them to the caller's list. Abilities
 * and payloads lead to one another through chains, projectiles and summoned units, so the
 * functions here are mutually recursive. The path handed down holds the abilities and payloads
 * entered on the way, and meeting one of them again ends that branch. Separate branches may still
 * reach the same buff, which is then appended once for each.
 */
#include "model/abilities/AbilityUtility.h"
#include "model/abilities/AbilityClassification.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/abilities/WalkedPath.h"
#include "model/units/ClassData.h"
#include "model/units/UnitData.h"

using Buffs = std::vector<const BuffData*>;

static void FromPayload(const AbilityPayload& payload, Buffs& buffs, const WalkedPath& before);

static void FromAbility(const AbilityData* ability, Buffs& buffs, const WalkedPath& before) {
    // A null ability ends the branch quietly, so callers needn't test for one. Without the path
    // test an ability that chains to itself would recurse without end.
    if (!ability || before.Contains(ability))
        return;
    for (const AbilityPayload* payload : AbilityClassification::AllPayloads(*ability))
        FromPayload(*payload, buffs, before.Then(ability));
}

static void FromBuffEffect(const EffectData& effect, Buffs& buffs) {
    for (const BuffData* buff : effect._buffs.list)
        if (buff)
            buffs.push_back(buff);
}

static void FromSummoned(const EffectData& effect, Buffs& buffs, const WalkedPath& path) {
    const std::vector<UnitWrapperData>& summoned = effect._spawnUnitList._unitList;
    // Only the first unit of the list is looked at; without it or its class there is nothing to
    // append.
    const UnitData* unit = summoned.empty() ? nullptr : summoned.front()._unit.Data();
    const ClassData* unitClass = unit ? unit->_class.Data() : nullptr;
    if (!unitClass)
        return;
    for (auto* abilities : {&unitClass->_spawnAbilities, &unitClass->_abilities})
        for (const AbilityData* ability : *abilities)
            FromAbility(ability, buffs, path);
}

static void FromProjectile(const ProjectileData& projectile, Buffs& buffs, const WalkedPath& path) {
    for (auto* payloads : {&projectile._payloads, &projectile._tickPayloads})
        for (const AbilityPayload& payload : *payloads)
            FromPayload(payload, buffs, path);
}

// Takes no path because it looks just at the hazard's own buff effects and never goes on into
// another ability.
static void FromHazard(const HazardData& hazard, Buffs& buffs) {
    for (auto* effects : {&hazard._enterEffects, &hazard._startEffects, &hazard._tickEffects})
        for (const EffectData& effect : *effects)
            if (effect._effectType == EffectType::Buff)
                FromBuffEffect(effect, buffs);
}

static void FromPayload(const AbilityPayload& payload, Buffs& buffs, const WalkedPath& before) {
    const EffectData* effect = payload._abilityEffect.get();
    if (!effect || before.Contains(&payload))
        return;
    const WalkedPath path = before.Then(&payload);
    switch (effect->_effectType) {
    case EffectType::Buff: return FromBuffEffect(*effect, buffs);
    case EffectType::Summon: return FromSummoned(*effect, buffs, path);
    case EffectType::Projectile:
        for (const ProjectileData* projectile : effect->_projectiles.list)
            if (projectile)
                FromProjectile(*projectile, buffs, path);
        return;
    case EffectType::Hazard:
    case EffectType::Aura:
        for (const HazardData* hazard : effect->_hazards.list)
            if (hazard)
                FromHazard(*hazard, buffs);
        return;
    // These types share _chainAbility, which may be unset; FromAbility then appends nothing.
    case EffectType::UseAbility:
    case EffectType::MoveToMapLocator:
    case EffectType::MoveToLocalOffset:
    case EffectType::MoveToAimingTarget: return FromAbility(effect->_chainAbility, buffs, path);
    default: return;
    }
}

void AbilityUtility::ExtractBuffs(const AbilityData& ability, Buffs& buffs) { FromAbility(&ability, buffs, {}); }

void AbilityUtility::ExtractBuffs(const AbilityPayload& payload, const AbilityData& ability, Buffs& buffs) {
    // The path begins with the owning ability, so a chain back to it stops there. If payload P of
    // ability A chains to A, the buffs of A's other payload Q are not appended.
    FromPayload(payload, buffs, {&ability});
}
