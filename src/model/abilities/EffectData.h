#pragma once
#include "model/abilities/BuffDataList.h"
#include "model/abilities/CastFXGroup.h"
#include "model/units/UnitDataList.h"

ENUM(EffectType, Stat, Buff, Summon, Projectile, Hazard, EventParameter, FormChange, Cleanse, Taunt, Resurrect, MoveToMapLocator,
     Despawn, PushPull, UseAbility, MoveToLocalOffset, MoveToAimingTarget, Flinch, Aura, Execute = 19, ModifyCooldowns, Nothing,
     StartConversation, RemoveAura)
ENUM(EffectTargetType, Target, Source)
ENUM(CalculationType, PhysicalDamage, FromCurrentContext, FixedAmount, MagicalDamage, HealPower, BestDamage, PercentageOfMax,
     PercentageOfCurrent, NeutralDamage)
ENUM(CritType, Normal, Always, Never)
ENUM(ProjectileTargetType, Default, PreserveSourceY)
ENUM_IN("QLV.Units", PositionOffsetType, Additive, Multiplicative, AdditiveIncludeRaidus, MultiplicativeIncludeSourceRadius,
        RandomRange)

struct ProjectileDataList {
    RECORD(ProjectileDataList)
    ListBehaviour ListBehavior = ListBehaviour::Default;
    std::vector<ProjectileDataReference> list;
};

struct HazardDataList {
    RECORD(HazardDataList)
    ListBehaviour ListBehavior = ListBehaviour::Default;
    std::vector<HazardDataReference> list;
};

/// The smallest thing that a battle action does. Each type reads its own fields.
struct EffectData : IPreloadable {
    RECORD(EffectData)
    EffectType _effectType = EffectType::Stat;
    std::unique_ptr<CastFXLocatorPair> _targetApplyFx;
    StatType _statType = StatType::HitPoints;
    CalculationType _calculationType = CalculationType::PhysicalDamage;
    CritType _critType = CritType::Normal;
    EffectTargetType _targetType = EffectTargetType::Target;
    float _effectValue = 0;
    float _percentChance = 1;
    int _threatOverride = 0;
    UnitDataList _spawnUnitList;
    bool _skipSpawnInMiddle = true;
    bool _allowOffNavMesh = false;
    BuffDataList _buffs;
    std::string _tag;
    ProjectileDataList _projectiles;
    std::string _projectileSpawnLocator = "projectile";
    ProjectileTargetType _projectileTargetType = ProjectileTargetType::Default;
    HazardDataList _hazards;
    std::string _unitForm;
    std::string _eventParameter;
    int _eventParameterValue = 0;
    int _tauntThreatSurplus = 0;
    std::string _moveToPositionLocator;
    Vec3 _localOffset{0};
    PositionOffsetType _offsetType = PositionOffsetType::Additive;
    bool _returnToInitialPositionAfterwards = false;
    PushpullAnimationDataReference _pushPullAnimationData;
    AbilityDataReference _chainAbility;
    bool _forceInterruptCurrentAction = false;
    DashAnimationDataReference _dashAnimationData;
    DashAnimationDataReference _returnAnimationData;

    float EffectValue(float statDelta) const { return _effectValue * statDelta; }
    float PercentChance(float percentChanceDelta) const { return _percentChance + percentChanceDelta; }

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
