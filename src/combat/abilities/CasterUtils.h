#pragma once
#include "combat/effects/Effect.h"
#include "combat/units/FilterableScope.h"

struct AbilityPayload;
struct AbilityTargeting;

/// Whom and where a payload hits, whoever delivers it: a cast, a dash or a projectile.
struct CasterUtils {
    /// One for each unit that is hit, or for each point on the ground. The deliverer applies them.
    static EffectList BuildEffects(const CasterRef& caster, int randomSeed, const std::vector<TargetRef>& aimingTargets,
                                   const std::vector<Vec3>& targetPositions, const AbilityPayload& abilityEffect,
                                   const std::shared_ptr<EffectContextStatTracker>& sharedTracker,
                                   const std::shared_ptr<Ability>& ability);
    /// Or else it works on points on the ground.
    static bool RequiresUnitTargets(const AbilityPayload& payload, const std::vector<TargetRef>& aimingTargets);
    static FilterableScope<Unit*> GatherTargets(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition,
                                                Vec3 originPosition);
    static FilterableScope<Unit*> FilterByArea(const ICaster& caster, FilterableScope<Unit*> targets, Vec3 targetPosition,
                                               Vec3 origin, const AbilityTargeting& targeting);

    static Vec3 GetOriginPosition(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition, int randomSeed,
                                  float targetRaidus);
    static Vec3 GetOriginPosition(const AbilityTargeting& targeting, Vec3 targetPosition, Vec3 casterPosition,
                                  Vec3 casterSourcePosition, int randomSeed, float radius);
    static Vec3 GetForwardVector(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition);
    static int Nearest(const ICaster& caster, const Unit& x, const Unit& y);
};
