#pragma once
#include "engine/base/Color.h"
#include "engine/base/Math.h"
#include "model/abilities/AbilityClassification.h"

class Ability;
class ICaster;
class ITargetable;
class Unit;

/// The shapes, offsets and ranges of abilities. What is drawn, avoided and hit is measured by the same functions.
struct AbilityUtils : AbilityClassification {
    /// The rectangle begins at `origin`. A circle that touches it is inside.
    static bool InRotatedRect(Vec3 targetPosition, Vec3 origin, Vec3 forward, float width, float length, float targetRadius);
    static bool InRotatedRect(const Unit& target, Vec3 origin, Vec3 originForward, float sourceScale,
                              const AbilityTargeting& targeting);
    /// `angleDeg` is its whole opening.
    static bool InCone(Vec3 position, float angleDeg, Vec3 origin, Vec3 forward, float range, float targetRadius,
                       float innerRadius);
    static bool InCone(const Unit& target, float angleDeg, Vec3 origin, Vec3 originForward, float range, float targetRadius,
                       float innerRadius);
    static bool InCone(const Unit& target, Vec3 origin, Vec3 originForward, float sourceScale, const AbilityTargeting& targeting);

    static Vec3 ApplyOffset(const ITargetable& target, PositionOffsetType offsetType, Vec3 offset, Vec3 forward, int randomSeed,
                            float sourceRadius);
    /// Between the offset's smallest and its largest number away. The same for the same seed.
    static Vec3 GetRandomOffset(Vec3 sourcePoint, Vec3 offset, int randomSeed);
    static std::optional<Vec3> GetWorldPosFromMapLocatorTag(const std::string& mapLocatorTag, int randomSeed);

    /// On the ground, to the target's edge: below 0 inside it.
    static float DistanceToTarget(const ITargetable& target, Vec3 casterPosition);
    static bool TargetInRange(const AbilityTargeting& targeting, const ICaster& caster, const Unit& target);
    static bool TargetInRange(const ICaster& caster, const ITargetable& target, float range);
    /// No target is in range.
    static bool TargetInRange(Vec3 casterPosition, const ITargetable* target, float range);
    static bool HaveLineOfSight(const ICaster& caster, const ITargetable& target);
    static bool HaveLineOfSight(Vec3 casterPosition, const ITargetable& target);

    /// Where the area begins once the caster is near enough to reach `targetPos`; or else where he must stand for that.
    static Vec3 GetOriginPositionForConeAttack(Vec3 casterPos, const AbilityPayload& payload,
                                               const std::vector<const AbilityPayload*>& allPayloads, Vec3 targetPos,
                                               float casterScale, bool returnPosForMovement);
    static Vec3 GetOriginPositionForConeAttack(Vec3 casterPos, const std::vector<const AbilityPayload*>& allPayloads,
                                               Vec3 targetPos, float casterScale, bool returnPosForMovement);
    /// For those who listen to UnitPostRender.
    static void RenderAoeZone(const ICaster& caster, const AbilityPayload& payload, Vec3 originPosition, Vec3 targetPosition,
                              const Color& color);

    /// Whether it gathers units in a cone or a rectangle.
    static bool HitsArea(const AbilityPayload& payload);
    using AbilityClassification::GetAbilityEffectRadius;
    /// The payloads that cover an area, for an ability that the player aims.
    static std::vector<const AbilityPayload*> GetAbilityEffectRadius(const Ability& abilityObj, float sourceScale);
};
