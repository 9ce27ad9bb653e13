/*
 * Answers questions about an ability from its record alone, without casting it. Tests of a single
 * effect are passed as function pointers into a walk that goes from a payload to its effect and on
 * into the buffs, projectiles and hazards behind it; tests of a whole ability apply the payload
 * tests to its lists. A second walk collects the payloads that cover an area, and follows
 * projectiles and chained abilities instead. Records can refer back to each other, so both walks
 * carry a WalkedPath of what they have already entered and stop when they meet it again.
 */
#include "model/abilities/AbilityClassification.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/abilities/WalkedPath.h"

using Payloads = AbilityClassification::Payloads;
using EffectDataChecker = AbilityClassification::EffectDataChecker;

// Collects pointers into the given vector, not copies. They hold only while the record lives and
// its payload lists are not changed.
static void Append(Payloads& all, const std::vector<AbilityPayload>& payloads) {
    for (const AbilityPayload& payload : payloads)
        all.push_back(&payload);
}

Payloads AbilityClassification::AllPayloads(const AbilityData& ability) {
    Payloads all;
    Append(all, ability._abilityPrecastPayloads);
    Append(all, ability._abilityStartPayloads);
    Append(all, ability._abilityTickPayloads);
    Append(all, ability._abilityEndPayloads);
    return all;
}

bool AbilityClassification::CheckAbility(const AbilityData& ability, PayloadDataChecker action) {
    return std::ranges::any_of(ability._abilityStartPayloads, action) ||
           std::ranges::any_of(ability._abilityTickPayloads, action) || std::ranges::any_of(ability._abilityEndPayloads, action);
}

// Declared ahead because CheckProjectiles and CheckPayload call each other.
static bool CheckPayload(const AbilityPayload& payload, EffectDataChecker action, const WalkedPath& before);

// Goes one level deep: the buff's own effects are tested, but not what those effects bring in
// turn. It therefore cannot run in a circle and needs no path.
static bool CheckBuffs(const EffectData& effect, EffectDataChecker action) {
    return std::ranges::any_of(effect._buffs.list, [&](const BuffData* buff) {
        return buff && (std::ranges::any_of(buff->_tickEffects, action) || std::ranges::any_of(buff->_endEffects, action) ||
                        std::ranges::any_of(buff->_startEffects, action) || std::ranges::any_of(buff->_triggerEffects, action));
    });
}

// Sends the projectile's payloads back through CheckPayload, so whatever they bring is searched as
// well. The path must come along, or a projectile whose payload fires the same projectile would
// never end.
static bool CheckProjectiles(const EffectData& effect, EffectDataChecker action, const WalkedPath& path, bool ticksToo) {
    auto passes = [&](const AbilityPayload& payload) { return CheckPayload(payload, action, path); };
    return std::ranges::any_of(effect._projectiles.list, [&](const ProjectileData* projectile) {
        return projectile && (std::ranges::any_of(projectile->_payloads, passes) ||
                              (ticksToo && std::ranges::any_of(projectile->_tickPayloads, passes)));
    });
}

static bool CheckHazards(const EffectData& effect, EffectDataChecker action, const WalkedPath& path) {
    auto passes = [&](const EffectData& tick) {
        // Of the tick effects only projectiles are followed further, and without their tick
        // payloads. A buff applied by a hazard's tick is tested as an effect itself, but its
        // contents are not.
        return action(tick) || (tick._effectType == EffectType::Projectile && CheckProjectiles(tick, action, path, false));
    };
    return std::ranges::any_of(effect._hazards.list, [&](const HazardData* hazard) {
        return hazard && std::ranges::any_of(hazard->_tickEffects, passes);
    });
}

static bool CheckPayload(const AbilityPayload& payload, EffectDataChecker action, const WalkedPath& before) {
    const EffectData* effect = payload._abilityEffect.get();
    // If payload A fires a projectile that carries B, and B fires that projectile again, the
    // second visit finds B in the path and ends there with false. A payload without an effect
    // matches nothing.
    if (!effect || before.Contains(&payload))
        return false;
    // The effect itself comes first, so a match here saves the search through what it brings.
    if (action(*effect))
        return true;
    switch (effect->_effectType) {
    case EffectType::Buff: return CheckBuffs(*effect, action);
    // The path grows only for the branch below this payload. Buffs get none, since CheckBuffs does
    // not return here.
    case EffectType::Projectile: return CheckProjectiles(*effect, action, before.Then(&payload), true);
    case EffectType::Hazard:
    case EffectType::Aura: return CheckHazards(*effect, action, before.Then(&payload));
    default: return false;
    }
}

bool AbilityClassification::CheckAllPayloads(const AbilityPayload& payload, EffectDataChecker action) {
    return CheckPayload(payload, action, {});
}

bool AbilityClassification::IsGroundTargeting(const AbilityTargeting& targeting) {
    using enum TargetingType;
    const TargetingType type = targeting._targetType;
    return type == GroundPosFromSelf || type == GroundPosFromMapLocator || type == GroundPosWorldSpace ||
           type == GroundPosFromTarget;
}

bool AbilityClassification::RequiresUnitTargets(const AbilityTargeting& targeting) {
    // False only for a ground position with the shape Point. A cone or rectangle on the ground
    // still needs units to hit, and the other targeting types pick units directly.
    return !IsGroundTargeting(targeting) || targeting._shape != TargetingShape::Point;
}

bool AbilityClassification::CanRenderTell(const AbilityTargeting& targeting) {
    return IsGroundTargeting(targeting) && targeting._tellRenderType != TellType::None;
}

const AbilityTargeting* AbilityClassification::OwnTargeting(const AbilityPayload& payload) {
    return payload._additionalTargeting ? payload._abilityTargeting.get() : nullptr;
}

static bool ChangesHitPoints(const EffectData& effect) {
    return effect._effectType == EffectType::Stat && effect._statType == StatType::HitPoints;
}

// The sign separates harm from healing: -50 HitPoints is damage, 50 passes Heals, and 0 is
// neither. The calculation type must match exactly, so BestDamage counts as neither physical nor
// magical here.
static bool Damages(const EffectData& effect, CalculationType by) {
    return ChangesHitPoints(effect) && effect._effectValue < 0 && effect._calculationType == by;
}

bool AbilityClassification::Heals(const EffectData& effectData) {
    return ChangesHitPoints(effectData) && effectData._effectValue > 0;
}

bool AbilityClassification::Cleanses(const EffectData& effectData) {
    // A cleanse that names particular buffs does not count, only one whose list is empty.
    return effectData._effectType == EffectType::Cleanse && effectData._buffs.list.empty();
}

bool AbilityClassification::Ressurects(const EffectData& effectData) { return effectData._effectType == EffectType::Resurrect; }
bool AbilityClassification::PhysicalDamange(const EffectData& effectData) {
    return Damages(effectData, CalculationType::PhysicalDamage);
}
bool AbilityClassification::MagicalDamange(const EffectData& effectData) {
    return Damages(effectData, CalculationType::MagicalDamage);
}
bool AbilityClassification::BestDamage(const EffectData& effectData) { return Damages(effectData, CalculationType::BestDamage); }
bool AbilityClassification::NeutralDamange(const EffectData& effectData) {
    return Damages(effectData, CalculationType::NeutralDamage);
}

bool AbilityClassification::SummonsAdds(const AbilityPayload& payload) {
    const EffectData* effect = payload._abilityEffect.get();
    // A summons with an empty unit list counts as none.
    return effect && effect->_effectType == EffectType::Summon && !effect->_spawnUnitList._unitList.empty();
}

bool AbilityClassification::TargetsSelf(const AbilityPayload& payload) {
    // A payload that takes the cast's targets gives false here, even if the cast is aimed at its
    // user.
    const AbilityTargeting* targeting = OwnTargeting(payload);
    return targeting &&
           (targeting->_targetType == TargetingType::GroundPosFromSelf || targeting->_targetType == TargetingType::Self);
}

bool AbilityClassification::TargetsSquad(const AbilityPayload& payload) {
    const AbilityTargeting* targeting = OwnTargeting(payload);
    // One filter that asks for squadmates is enough, whatever the others say.
    return targeting && std::ranges::any_of(targeting->_targetRequirements, [](const TargetingFilter& filter) {
               return filter._targetAffiliation == TargetAffiliation::SquadmateAlly;
           });
}

bool AbilityClassification::IsPhysicalDamage(const AbilityData& ability, bool bestIsPhysical) {
    // The parameter type of CheckAbility selects the overload for payloads, so this does not call
    // itself. An ability with nothing but BestDamage passes only when the flag is set.
    return CheckAbility(ability, IsPhysicalDamage) || (bestIsPhysical && CheckAbility(ability, IsBestDamage));
}

bool AbilityClassification::IsMagicalDamage(const AbilityData& ability, bool bestIsMagical) {
    return CheckAbility(ability, IsMagicalDamage) || (bestIsMagical && CheckAbility(ability, IsBestDamage));
}

static float SizeOfHazard(const EffectData& effect, float scale, ActiveAbilityAimType aimType) {
    // Only the first hazard of the list is measured. Aimed as ConeOrLine, a hazard has size 0 and
    // so is not counted as an area.
    const HazardData* hazard = effect._hazards.list.empty() ? nullptr : effect._hazards.list.front().Data();
    return hazard && aimType != ActiveAbilityAimType::ConeOrLine ? hazard->GetRadius(scale) : 0;
}

static float SizeOfTargeting(const AbilityTargeting* targeting, float scale, ActiveAbilityAimType aimType) {
    using enum ActiveAbilityAimType;
    if (!targeting || targeting->_targetType == TargetingType::AllTargetsInFilter ||
        targeting->_targetType == TargetingType::Self)
        return 0;
    const bool hasShape = targeting->_shape == TargetingShape::Cone || targeting->_shape == TargetingShape::Rectangle;
    const bool isShown =
        aimType == FixedSelfAoe || aimType == GroundTarget || aimType == UnitTargetAoe || (aimType == ConeOrLine && hasShape);
    // A ground Point with range 5 at scale 2 gives 10 when aimed as GroundTarget, but 0 as
    // ConeOrLine, which needs a cone or rectangle. Types that pick units give their range under
    // any aim.
    return isShown || !AbilityClassification::IsGroundTargeting(*targeting) ? targeting->GetAbilityRange(scale) : 0;
}

static Payloads AreaPayloads(float scale, ActiveAbilityAimType aimType, const Payloads& payloads, const WalkedPath& path) {
    const bool followsProjectiles =
        aimType == ActiveAbilityAimType::GroundTarget || aimType == ActiveAbilityAimType::UnitTargetAoe;
    Payloads areas;
    for (const AbilityPayload* payload : payloads) {
        const EffectData* effect = payload->_abilityEffect.get();
        if (!effect)
            continue;
        const EffectType type = effect->_effectType;
        // Under the other aim types a projectile falls through to the last branch and is judged by
        // the payload's own targeting.
        if (type == EffectType::Projectile && followsProjectiles) {
            const ProjectileData* first = effect->_projectiles.list.empty() ? nullptr : effect->_projectiles.list.front().Data();
            if (!first || path.Contains(first))
                continue;
            Payloads carried;
            Append(carried, first->_payloads);
            // The first projectile that leads to an area decides the whole result, and areas
            // gathered before it are dropped. If it leads to none, the loop goes on with the next
            // payload.
            if (Payloads found = AreaPayloads(scale, aimType, carried, path.Then(first)); !found.empty())
                return found;
        } else if (type == EffectType::UseAbility || type == EffectType::MoveToAimingTarget) {
            // A chained ability's answer is final, even when it is empty: neither earlier areas
            // nor later payloads count. Without a chained ability, or with one already on the
            // path, the payload is passed over.
            if (const AbilityData* chained = effect->_chainAbility; chained && !path.Contains(chained))
                return AreaPayloads(scale, aimType, AbilityClassification::AllPayloads(*chained), path.Then(chained));
        } else if (type == EffectType::Hazard || type == EffectType::Aura) {
            if (SizeOfHazard(*effect, scale, aimType) > 0)
                areas.push_back(payload);
        } else if (SizeOfTargeting(AbilityClassification::OwnTargeting(*payload), scale, aimType) > 0)
            areas.push_back(payload);
    }
    return areas;
}

Payloads AbilityClassification::GetAbilityEffectRadius(float sourceScale, ActiveAbilityAimType aimType, const Payloads& payloads,
                                                       const AbilityData* sourceAbility) {
    // The path starts with the source ability, so a chain that leads back to it stops there.
    return AreaPayloads(sourceScale, aimType, payloads, {sourceAbility});
}

bool AbilityClassification::IsAoE(const AbilityData& ability) {
    // Asking as ConeOrLine leaves out hazards and ground Points and does not look inside
    // projectiles, though chained abilities are followed.
    return !GetAbilityEffectRadius(1, ActiveAbilityAimType::ConeOrLine, AllPayloads(ability), &ability).empty();
}

bool AbilityClassification::DoesChainIntoAbility(const AbilityData& ability, const std::string& chainAbilityGuid) {
    // Looks only at direct chains: if A leads to B and B to C, A does not chain into C. Precast
    // payloads count here, unlike in CheckAbility.
    return std::ranges::any_of(AllPayloads(ability), [&](const AbilityPayload* payload) {
        const AbilityData* chained = payload->_abilityEffect ? payload->_abilityEffect->_chainAbility.Data() : nullptr;
        return chained && chained->_guid == chainAbilityGuid;
    });
}
