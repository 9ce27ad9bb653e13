/*
 * Turns one payload of an ability into the effects to apply, deciding whom it hits or which points
 * on the ground it lands on. BuildEffects asks RequiresUnitTargets which of the two it is, then
 * fills one context and makes an effect for each unit or position. Units come from GatherTargets,
 * which narrows all units by range and requirements, then by shape or by count. Origins come from
 * GetOriginPosition and directions from GetForwardVector, so both depend on where the caster
 * stands at the time of the call. The random seed is handed down rather than drawn here.
 */
#include "combat/abilities/CasterUtils.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "engine/navigation/NavMesh.h"
#include "services/ServiceLocator.h"

static constexpr float PLAYABLE_AREA_SEARCH = 100;  // metres

// Returns the exception instead of throwing it, so that the `throw` stands in the caller's switch
// and visibly ends that branch. The caster may be null, as BasePoint passes it; its path is then
// left blank.
static NotImplemented UnknownTargeting(TargetingType type, const Unit* caster) {
    return NotImplemented("targeting type " + MemberName(type) + " is not implemented for caster " +
                          (caster ? caster->Path() : ""));
}

// Three sources: without targeting of its own the payload hits the units that were aimed at, Self
// hits the caster's source, and the rest is gathered around each position. Nothing removes
// duplicates: a unit that lies in the areas of two positions is listed twice and gets two effects.
static ListPool<Unit*>::List UnitsHit(const ICaster& caster, int randomSeed, const std::vector<TargetRef>& aimingTargets,
                                      const std::vector<Vec3>& targetPositions, const AbilityTargeting* targeting) {
    auto units = ListPool<Unit*>::Retrieve();
    if (!targeting)
        for (const TargetRef& target : aimingTargets)
            units->push_back(target.AsUnit());
    else if (targeting->_targetType == TargetingType::Self)
        units->push_back(caster.Source());
    else
        for (Vec3 position : targetPositions) {
            // The radius of 0 matters for GroundPosFromTarget alone, as the other targeting types
            // don't use it.
            const Vec3 origin = CasterUtils::GetOriginPosition(caster, *targeting, position, randomSeed, 0);
            for (Unit* unit : CasterUtils::GatherTargets(caster, *targeting, position, origin))
                units->push_back(unit);
        }
    // An aimed target need not be a unit, and a caster may have no source; both leave a null in
    // the list. Dropping them here lets BuildEffects make an effect for each entry without a test.
    std::erase(*units, nullptr);
    return units;
}

// The context is filled once, and only its target or its target position changes from one effect
// to the next. The effects are returned in the order of the units or positions.
EffectList CasterUtils::BuildEffects(const CasterRef& caster, int randomSeed, const std::vector<TargetRef>& aimingTargets,
                                     const std::vector<Vec3>& targetPositions, const AbilityPayload& abilityEffect,
                                     const std::shared_ptr<EffectContextStatTracker>& sharedTracker,
                                     const std::shared_ptr<Ability>& ability) {
    // Has to come before anything else, as both branches below dereference the effect. The caller
    // gets an empty list, not an exception.
    if (!abilityEffect._abilityEffect) {
        Log::Error("null effect data");
        return {};
    }
    // Null when the payload has no targeting of its own. It then follows the aim: the aimed units,
    // or the positions just as they were passed in.
    const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(abilityEffect);
    EffectContext context{.Source = caster->Source(),
                          .Caster = caster,
                          .SourceAbility = ability,
                          .AimingTargets = aimingTargets,
                          .AppliedStats = sharedTracker,
                          .RandomSeed = randomSeed};
    EffectList effects;
    if (RequiresUnitTargets(abilityEffect, aimingTargets)) {
        // The caster may have no list of previous targets, which counts as an empty one. The
        // context takes a copy, made before the first effect of this payload is created.
        const std::vector<Ref<Unit>>* previous = caster->PreviousTargets();
        context.PreviousTargets = previous ? *previous : std::vector<Ref<Unit>>();
        const auto units = UnitsHit(*caster, randomSeed, aimingTargets, targetPositions, targeting);
        for (Unit* unit : *units) {
            context.Target = unit;
            effects.push_back(EffectFactory::CreateEffect(context, *abilityEffect._abilityEffect));
        }
        return effects;
    }
    if (abilityEffect._abilityTargeting)
        context.MapLocatorTag = abilityEffect._abilityTargeting->_mapLocatorTag;
    // The radius of the first aimed target serves for all positions; with no target, or a null
    // one, it is 0.
    const float radius = !aimingTargets.empty() && aimingTargets.front() ? aimingTargets.front()->Radius() : 0;
    for (Vec3 position : targetPositions) {
        context.TargetPosition = targeting ? GetOriginPosition(*caster, *targeting, position, randomSeed, radius) : position;
        effects.push_back(EffectFactory::CreateEffect(context, *abilityEffect._abilityEffect));
    }
    return effects;
}

// The order of the tests decides. An EventParameter effect works on points whatever its targeting
// says; next the payload's own targeting has its say; only without one does the first aimed target
// settle it. With no targeting and no aimed targets the answer is false, so the payload goes to
// the positions.
bool CasterUtils::RequiresUnitTargets(const AbilityPayload& payload, const std::vector<TargetRef>& aimingTargets) {
    if (payload._abilityEffect && payload._abilityEffect->_effectType == EffectType::EventParameter)
        return false;
    if (const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(payload))
        return AbilityUtils::RequiresUnitTargets(*targeting);
    return !aimingTargets.empty() && aimingTargets.front().AsUnit();
}

// Range is measured from `originPosition`, which may lie far from the caster. What passes is then
// narrowed either by shape, for targeting on the ground, or by the rule for picking units.
FilterableScope<Unit*> CasterUtils::GatherTargets(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition,
                                                  Vec3 originPosition) {
    // Neither range nor requirements apply to oneself. The identity filter drops a null source, so
    // a caster without one yields an empty scope.
    if (targeting._targetType == TargetingType::Self)
        return FilterableScope<Unit*>(ListPool<Unit*>::Retrieve({caster.Source()})).Filter(std::identity());
    const float range = targeting.GetAbilityRange(caster.Scale());
    FilterableScope<Unit*> units = ServiceLocator::Get<UnitManager>()->Units().Filter([&](const Unit* unit) {
        return !unit->IsDestroyed() &&
               UnitManager::ValidTargetForUnitAbilityInRange(*unit, originPosition, caster, range, targeting._targetRequirements);
    });
    // Must come before the switch, which knows only the types that pick units and throws for the
    // others.
    if (AbilityUtils::IsGroundTargeting(targeting))
        return FilterByArea(caster, std::move(units), targetPosition, originPosition, targeting);
    switch (targeting._targetType) {
    case TargetingType::RandomTargetsInFilter: return std::move(units).TakeRandom(targeting._targetCount);
    case TargetingType::NearestTargetsInFilter:
        // The order goes by distance from the caster, not from the origin that the range was
        // measured from.
        return std::move(units)
            .OrderBy([&](const Unit* x, const Unit* y) { return Nearest(caster, *x, *y); })
            .Take(targeting._targetCount);
    case TargetingType::AllTargetsInFilter: return units;
    default: throw UnknownTargeting(targeting._targetType, caster.Source());
    }
}

// Expects units that have already passed the range check, and keeps those inside the cone or
// rectangle. A Point covers no area, so it yields nobody, and any other shape throws.
FilterableScope<Unit*> CasterUtils::FilterByArea(const ICaster& caster, FilterableScope<Unit*> targets, Vec3 targetPosition,
                                                 Vec3 origin, const AbilityTargeting& targeting) {
    if (targeting._shape == TargetingShape::Point)
        return {};
    const bool isCone = targeting._shape == TargetingShape::Cone;
    if (!isCone && targeting._shape != TargetingShape::Rectangle)
        throw NotImplemented("shape " + MemberName(targeting._shape) + " not implemented for ability");
    const Vec3 forward = GetForwardVector(caster, targeting, targetPosition);
    auto isInside = [&](const Unit* unit) {
        return isCone ? AbilityUtils::InCone(*unit, origin, forward, caster.Scale(), targeting)
                      : AbilityUtils::InRotatedRect(*unit, origin, forward, caster.Scale(), targeting);
    };
    // With 5 units inside, a _targetCount of 3 and the limit enforced, 3 of the 5 are taken at
    // random. Without the limit the largest int lets all 5 through.
    const int most = targeting._enforceMaxTargetCount ? targeting._targetCount : std::numeric_limits<int>::max();
    return std::move(targets).Filter(isInside).TakeRandom(most);
}

// The caster and its source unit can stand in different places. Without a source, the caster's
// position serves for both.
Vec3 CasterUtils::GetOriginPosition(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition, int randomSeed,
                                    float targetRaidus) {
    const Unit* source = caster.Source();
    return GetOriginPosition(targeting, targetPosition, caster.Position(), source ? source->Position() : caster.Position(),
                             randomSeed, targetRaidus);
}

// If the mesh has no point within the search distance, the point is kept as it is.
static Vec3 Restricted(const AbilityTargeting& targeting, Vec3 point) {
    return targeting._restrictToPlayableArea ? NavMesh::SamplePosition(point, PLAYABLE_AREA_SEARCH).value_or(point) : point;
}

// Where the offset is counted from. Self takes the source unit's position, while the other caster
// types take that of the caster itself. An unknown map locator is logged and falls back to the
// world's origin. GroundPosFromTarget never gets here, because GetOriginPosition returns before.
static Vec3 BasePoint(const AbilityTargeting& targeting, Vec3 casterPosition, Vec3 casterSourcePosition, int randomSeed) {
    switch (targeting._targetType) {
    case TargetingType::GroundPosFromMapLocator:
        if (std::optional<Vec3> found = AbilityUtils::GetWorldPosFromMapLocatorTag(targeting._mapLocatorTag, randomSeed))
            return *found;
        Log::Error("map locator " + targeting._mapLocatorTag + " not found");
        return Vec3(0);
    case TargetingType::GroundPosWorldSpace: return Vec3(0);
    case TargetingType::GroundPosFromSelf:
    case TargetingType::RandomTargetsInFilter:
    case TargetingType::NearestTargetsInFilter:
    case TargetingType::AllTargetsInFilter: return casterPosition;
    case TargetingType::Self: return casterSourcePosition;
    default: throw UnknownTargeting(targeting._targetType, nullptr);
    }
}

// The playable area limits offsets from a target and random ones; fixed offsets from any other
// base are used unchanged.
Vec3 CasterUtils::GetOriginPosition(const AbilityTargeting& targeting, Vec3 targetPosition, Vec3 casterPosition,
                                    Vec3 casterSourcePosition, int randomSeed, float radius) {
    const Vec3 offset = targeting._offset, toTarget = Normalized(targetPosition - casterPosition);
    const bool isRandom = targeting._offsetType == PositionOffsetType::RandomRange;
    // The forward direction runs from the target back to the caster, hence the minus sign.
    if (targeting._targetType == TargetingType::GroundPosFromTarget) {
        const GroundPositionFocus focus(targetPosition, radius);
        return Restricted(targeting, AbilityUtils::ApplyOffset(focus, targeting._offsetType, offset, -toTarget, randomSeed, 0));
    }
    // The offset turns with the aim, but keeps its own height, so a target uphill doesn't lift the
    // point. If the target is at the caster's very position there is no direction to turn to, and
    // the plain offset below is used.
    if (targeting._targetType == TargetingType::GroundPosFromSelf && toTarget != Vec3(0) && !isRandom)
        return casterPosition + AtHeight(TurnedLike(offset, toTarget), offset.y);
    const Vec3 base = BasePoint(targeting, casterPosition, casterSourcePosition, randomSeed);
    return isRandom ? Restricted(targeting, AbilityUtils::GetRandomOffset(base, offset, randomSeed)) : base + offset;
}

// A target at the caster's own position gives no direction, so the caster's heading stands in.
// Types fixed to the map ignore both and start from the world's z axis. The angle offset is added
// last and so holds for all of them.
Vec3 CasterUtils::GetForwardVector(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition) {
    Vec3 forward = Normalized(targetPosition - caster.Position());
    if (forward == Vec3(0))
        forward = caster.Forward();
    if (targeting._targetType == TargetingType::GroundPosFromMapLocator ||
        targeting._targetType == TargetingType::GroundPosWorldSpace)
        forward = {0, 0, 1};
    return TurnedAboutUp(forward, targeting._forwardAngleOffset);
}

// Compares distances to the units' edges, not their centres. A unit 6 away with a radius of 4 has
// its edge at 2, and so comes before one 4 away with a radius of 1, whose edge is at 3.
int CasterUtils::Nearest(const ICaster& caster, const Unit& x, const Unit& y) {
    return Compare(AbilityUtils::DistanceToTarget(x, caster.Position()), AbilityUtils::DistanceToTarget(y, caster.Position()));
}
