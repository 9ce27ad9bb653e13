/*
 * Does the geometry of abilities: whether a target lies in a rectangle or cone, in range or in
 * sight, where an offset lands, where a caster has to stand, and how an area is drawn. Overloads
 * that take a Unit or an AbilityTargeting work out sizes at the source's scale and pass them to
 * those on bare numbers, so each rule sits in one place. Area and range tests ignore height. No
 * results are kept between calls, and a random offset depends only on its inputs and seed.
 */
#include "combat/abilities/AbilityUtils.h"
#include "assets/MathUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/Unit.h"
#include "combat/visuals/UnitPostRender.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "engine/navigation/NavMesh.h"
#include "model/abilities/HazardData.h"
#include "services/ServiceLocator.h"
#include "services/VisualDebugger.h"

bool AbilityUtils::InRotatedRect(Vec3 targetPosition, Vec3 origin, Vec3 forward, float width, float length, float targetRadius) {
    const Vec3 ahead = FlatForward(forward), away = targetPosition - origin;
    VisualDebugger::AddRectangle({1, 0, 1, 1}, origin, ahead, width, length, 0.01f);
    // From the rectangle's middle, across and along it.
    const Vec2 fromMiddle = glm::abs(Vec2(away.x * ahead.z - away.z * ahead.x, glm::dot(away, ahead) - length / 2));
    const Vec2 half = glm::abs(Vec2(width, length)) / 2.f;
    // The difference is clamped to 0 on each axis, so toNearest is the distance to the closest
    // point of the rectangle, and 0 inside it. Adding instead of subtracting gives the distance to
    // the farthest corner.
    const float toNearest = glm::length(glm::max(fromMiddle - half, Vec2(0))), toFarthest = glm::length(fromMiddle + half);
    // A middle inside always counts; one outside needs a radius between the two distances. For
    // width 2 and length 6, a target 2 to the side and 3 ahead has a nearest distance of 1 and a
    // farthest of about 4.2, so radius 1 hits and radius 0.5 misses.
    return toNearest == 0 || (toNearest <= targetRadius && targetRadius <= toFarthest);
}

bool AbilityUtils::InRotatedRect(const Unit& target, Vec3 origin, Vec3 originForward, float sourceScale,
                                 const AbilityTargeting& targeting) {
    return InRotatedRect(target.Position(), origin, originForward, targeting.GetWidth(sourceScale),
                         targeting.GetAbilityRange(sourceScale), target.Radius());
}

bool AbilityUtils::InCone(Vec3 position, float angleDeg, Vec3 origin, Vec3 forward, float range, float targetRadius,
                          float innerRadius) {
    const float distance = FlatDistance(origin, position);
    // The target's radius widens both limits: with range 5 and radius 1 it can be up to 6 away,
    // and it is too near only when all of it lies within the inner radius. An inner radius of 0
    // switches that test off.
    if (distance > range + targetRadius || (innerRadius != 0 && innerRadius > distance + targetRadius))
        return false;
    // The angle is the full opening, so half of it lies on either side of forward.
    if (AngleBetween(Flat(position - origin), Flat(forward)) < angleDeg / 2)
        return true;
    // A target whose middle is outside the opening still counts if its circle reaches one of the
    // two edges. The edges are rays without an end, which is why the range was tested first.
    auto touchesEdge = [&](float turn) {
        const Vec3 edge = TurnedAboutUp(FlatForward(forward), turn);
        return MathUtility::DistanceToRay(Flat(origin), edge, Flat(position)) < targetRadius;
    };
    return touchesEdge(angleDeg / 2) || touchesEdge(-angleDeg / 2);
}

bool AbilityUtils::InCone(const Unit& target, float angleDeg, Vec3 origin, Vec3 originForward, float range, float targetRadius,
                          float innerRadius) {
    // The radius passed in decides here, not the unit's own.
    return InCone(target.Position(), angleDeg, origin, originForward, range, targetRadius, innerRadius);
}

bool AbilityUtils::InCone(const Unit& target, Vec3 origin, Vec3 originForward, float sourceScale,
                          const AbilityTargeting& targeting) {
    return InCone(target, targeting._coneAngle, origin, originForward, targeting.GetAbilityRange(sourceScale), target.Radius(),
                  targeting.GetAbilityStartDistance(sourceScale));
}

static Vec3 LocalOffset(PositionOffsetType type, Vec3 offset, bool hasForward, int randomSeed, float radius, float sourceRadius) {
    // Height is dropped, and the same change is made across and along.
    auto both = [&](auto change) { return Vec3(change(offset.x), 0, change(offset.z)); };
    switch (type) {
    // With a direction the offset is taken as it is. Without one, a component other than 0 grows
    // by the radius: 2 becomes 2.5 for a radius of 0.5.
    case PositionOffsetType::Additive: return both([&](float o) { return hasForward || o == 0 ? o : o + radius; });
    case PositionOffsetType::Multiplicative: return Flat(offset) * radius;
    // The radius is added away from the middle: with 0.5, an offset of 2 becomes 2.5 and -2
    // becomes -2.5, while 0 counts as positive and becomes 0.5.
    case PositionOffsetType::AdditiveIncludeRaidus: return both([&](float o) { return o < 0 ? o - radius : o + radius; });
    case PositionOffsetType::MultiplicativeIncludeSourceRadius: return Flat(offset) * (radius + sourceRadius);
    case PositionOffsetType::RandomRange: return AbilityUtils::GetRandomOffset(Vec3(0), offset, randomSeed);
    }
    throw NotImplemented(type);
}

Vec3 AbilityUtils::ApplyOffset(const ITargetable& target, PositionOffsetType offsetType, Vec3 offset, Vec3 forward,
                               int randomSeed, float sourceRadius) {
    const Vec3 local = LocalOffset(offsetType, offset, forward != Vec3(0), randomSeed, target.Radius(), sourceRadius);
    const Vec3 turned = TurnedLike(local, forward);
    auto* unit = dynamic_cast<const Unit*>(&target);
    // For a target that is no unit, or a unit already destroyed, the turned offset is simply added
    // to its position.
    if (!unit || unit->IsDestroyed())
        return target.Position() + turned;
    const float size = glm::length(unit->Owner().Local().Scale);
    return unit->Owner().ToWorld({turned.x / size, turned.y, turned.z / size});
}

Vec3 AbilityUtils::GetRandomOffset(Vec3 sourcePoint, Vec3 offset, int randomSeed) {
    Random random(randomSeed);
    const Vec3 size = glm::abs(offset);
    // The offset is no direction here: its smallest and largest components, signs dropped, bound
    // the distance. For (2, 4, 6) that is 2 to 6, and a roll of 50 gives 4.
    const float low = std::min({size.x, size.y, size.z}), high = std::max({size.x, size.y, size.z});
    // The angle is drawn before the distance. Swapping the two draws would move every position
    // that a given seed yields.
    const float angle = glm::radians(float(random.Next(0, 360)));
    const float distance = low + (high - low) * float(random.Next(0, 100)) / 100;
    return {sourcePoint.x + std::cos(angle) * distance, sourcePoint.y, sourcePoint.z + std::sin(angle) * distance};
}

std::optional<Vec3> AbilityUtils::GetWorldPosFromMapLocatorTag(const std::string& mapLocatorTag, int randomSeed) {
    const Ref<LocatorSet>& locators = ServiceLocator::Get<EncounterManager>()->SceneLocators;
    Locator* locator = nullptr;
    // Without locators in the scene, or without a match for the tag, the result is empty and the
    // caller has to cope with that.
    if (locators && locators->TryGetRandomLocator(mapLocatorTag, randomSeed, locator) && locator)
        return locator->Position();
    return {};
}

float AbilityUtils::DistanceToTarget(const ITargetable& target, Vec3 casterPosition) {
    // Measured to the target's edge, so it turns negative when the caster stands within its
    // radius.
    return FlatDistance(target.Position(), casterPosition) - target.Radius();
}

bool AbilityUtils::TargetInRange(const AbilityTargeting& targeting, const ICaster& caster, const Unit& target) {
    return TargetInRange(caster, target, targeting.GetAbilityRange(caster.Scale()));
}

bool AbilityUtils::TargetInRange(const ICaster& caster, const ITargetable& target, float range) {
    return TargetInRange(caster.Position(), &target, range);
}

bool AbilityUtils::TargetInRange(Vec3 casterPosition, const ITargetable* target, float range) {
    // No target counts as in range, which suits abilities that need none. An infinite range skips
    // the measuring.
    return !target || std::isinf(range) || DistanceToTarget(*target, casterPosition) <= range;
}

bool AbilityUtils::HaveLineOfSight(const ICaster& caster, const ITargetable& target) {
    return HaveLineOfSight(caster.Position(), target);
}

bool AbilityUtils::HaveLineOfSight(Vec3 casterPosition, const ITargetable& target) {
    // The line ends at the side of the target that faces the caster, not at its middle.
    const Vec3 nearSide = target.Position() + FlatDirection(target.Position(), casterPosition) * target.Radius();
    const std::optional<Vec3> walkable = NavMesh::SamplePosition(nearSide, target.Radius());
    // When no walkable spot lies within the target's radius, sight is granted rather than refused.
    return !walkable || !NavMesh::Raycast(casterPosition, *walkable).Blocked;
}

Vec3 AbilityUtils::GetOriginPositionForConeAttack(Vec3 casterPos, const AbilityPayload& payload, const Payloads& allPayloads,
                                                  Vec3 targetPos, float casterScale, bool returnPosForMovement) {
    const AbilityTargeting* targeting = payload._abilityTargeting.get();
    float reach = targeting ? targeting->GetAbilityRange(casterScale) : 0;
    // The longest reach among all payloads decides how near the caster has to go, and not just
    // that of the payload asked about.
    for (const AbilityPayload* other : allPayloads)
        if (const AbilityTargeting* own = OwnTargeting(*other))
            reach = std::max(reach, own->GetAbilityRange(casterScale));

    const Vec3 way = FlatDirection(casterPos, targetPos);
    const float tooFar = FlatDistance(casterPos, targetPos) - reach;
    Vec3 standing = casterPos;
    // Goes only as far as needed: 10 apart with a reach of 4, the caster moves 6. With a forward
    // angle offset he stands one unit short of the target instead.
    if (tooFar > 0)
        standing = targeting && targeting->_forwardAngleOffset != 0 ? targetPos - way : casterPos + way * tooFar;
    // Movement needs the place to stand. Otherwise the cone's origin is derived from that place,
    // which takes a targeting.
    if (returnPosForMovement || !targeting)
        return standing;
    return CasterUtils::GetOriginPosition(*targeting, targetPos, standing, casterPos, 0, 0);
}

Vec3 AbilityUtils::GetOriginPositionForConeAttack(Vec3 casterPos, const Payloads& allPayloads, Vec3 targetPos, float casterScale,
                                                  bool returnPosForMovement) {
    // The first payload sets the targeting; an empty list throws a std::out_of_range.
    return GetOriginPositionForConeAttack(casterPos, *allPayloads.at(0), allPayloads, targetPos, casterScale,
                                          returnPosForMovement);
}

void AbilityUtils::RenderAoeZone(const ICaster& caster, const AbilityPayload& payload, Vec3 originPosition, Vec3 targetPosition,
                                 const Color& color) {
    const float scale = caster.Scale();
    const AbilityTargeting* targeting = payload._abilityTargeting.get();
    const Vec3 forward = targeting ? CasterUtils::GetForwardVector(caster, *targeting, targetPosition) : caster.Forward();
    const EffectData* effect = payload._abilityEffect.get();
    // Hazards and auras are drawn as a full circle around the target position, sized by their
    // first hazard. With no hazard listed nothing is drawn, and the targeting's shape isn't used
    // either way.
    if (effect && (effect->_effectType == EffectType::Hazard || effect->_effectType == EffectType::Aura)) {
        if (const HazardData* hazard = effect->_hazards.list.empty() ? nullptr : effect->_hazards.list.front().Data())
            UnitPostRender::DrawArc(color, 360, hazard->GetRadius(scale), 0, forward, targetPosition);
        return;
    }
    if (!targeting || !IsGroundTargeting(*targeting))
        return;
    const float range = targeting->GetAbilityRange(scale);
    switch (targeting->_shape) {
    case TargetingShape::Point: return UnitPostRender::DrawArc(color, 360, range, 0, forward, originPosition);
    case TargetingShape::Cone:
        return UnitPostRender::DrawArc(color, targeting->_coneAngle, range, targeting->GetAbilityStartDistance(scale), forward,
                                       originPosition);
    case TargetingShape::Rectangle:
        return UnitPostRender::DrawRect(targeting->GetWidth(scale), range, forward, originPosition, color);
    }
    throw NotImplemented(targeting->_shape);
}

bool AbilityUtils::HitsArea(const AbilityPayload& payload) {
    const AbilityTargeting* targeting = OwnTargeting(payload);
    // A point on the ground doesn't count as an area, although RenderAoeZone draws a circle for
    // it.
    return targeting && IsGroundTargeting(*targeting) && targeting->_shape != TargetingShape::Point;
}

AbilityUtils::Payloads AbilityUtils::GetAbilityEffectRadius(const Ability& abilityObj, float sourceScale) {
    // The aim type comes from the active ability's data, so any other ability yields no payloads.
    if (!abilityObj.ActiveAbilityData)
        return {};
    return GetAbilityEffectRadius(sourceScale, abilityObj.ActiveAbilityData->AimType(), AllPayloads(*abilityObj.Data()),
                                  abilityObj.Data());
}
