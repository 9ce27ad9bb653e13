#pragma once
#include "combat/units/TargetRef.h"
#include "model/abilities/AbilityClassification.h"

class Ability;
struct WalkedPath;

/// Whom an ability would reach if it were used now and nobody moved.
class AbilityForecast {
public:
    /// `point`: where it is aimed, if anywhere. `isDetached`: an area round the caster is moved there with him.
    static std::vector<Unit*> GatherAffectedUnits(const Unit& caster, const Ability& ability,
                                                  const std::vector<TargetRef>& aimedTargets, std::optional<Vec3> point,
                                                  bool isDetached);
    /// How far from its caster it can be aimed: a dash adds to that.
    static float GetAimRange(const Ability& ability);

private:
    using Payloads = AbilityClassification::Payloads;

    void Walk(const ICaster& caster, const Payloads& payloads, const std::vector<Unit*>& aimed, const WalkedPath& path);
    void AddTargeted(const ICaster& caster, const AbilityPayload& payload, const Payloads& payloads);
    void AddEffect(const ICaster& caster, const EffectData& effect, const WalkedPath& path);
    void AddProjectile(const ICaster& caster, const ProjectileData& projectile, const WalkedPath& path);
    void AddHazard(const ICaster& caster, const HazardData& hazard);
    void Add(Unit* unit);

    ActiveAbilityAimType _aimType = ActiveAbilityAimType::FixedSelf;
    std::optional<Vec3> _point;
    bool _isDetached = false;
    std::vector<Unit*> _units;
};
