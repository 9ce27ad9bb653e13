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
    std::unique_ptr<CastFXLocatorPair> _targetApplyFx;  // not for hazards, projectiles, moves and chained abilities
    StatType _statType = StatType::HitPoints;           // Stat: HitPoints, or another
    CalculationType _calculationType = CalculationType::PhysicalDamage;  // FromCurrentContext: of what the cast did to that stat
    CritType _critType = CritType::Normal;                               // Stat
    EffectTargetType _targetType = EffectTargetType::Target;             // Stat, Taunt, Projectile: Source exchanges both sides
    float _effectValue = 0;  // Stat: times power, a share, or (FixedAmount) points; below 0 hurts. ModifyCooldowns: seconds more
    float _percentChance = 1;        // 1 is certain
    int _threatOverride = 0;         // Stat on HitPoints; 0: by the amount
    UnitDataList _spawnUnitList;     // Summon
    bool _skipSpawnInMiddle = true;  // Summon: none takes the target's own place
    bool _allowOffNavMesh = false;   // Summon: walls don't stop it
    BuffDataList _buffs;             // Buff. Cleanse: these, or without a _tag all
    std::string _tag;                // Cleanse: buffs with this tag. StartConversation: its tag
    ProjectileDataList _projectiles;
    std::string _projectileSpawnLocator = "projectile";  // a Locator of the user's figure; none: where he stands
    ProjectileTargetType _projectileTargetType = ProjectileTargetType::Default;  // PreserveSourceY flies level
    HazardDataList _hazards;                                                     // Hazard, Aura. RemoveAura: these, or all
    std::string _unitForm;                                                       // FormChange
    std::string _eventParameter;                                                 // EventParameter: of the encounter
    int _eventParameterValue = 0;
    int _tauntThreatSurplus = 0;         // Taunt: above the highest; with 0 the target may not turn
    std::string _moveToPositionLocator;  // MoveToMapLocator
    Vec3 _localOffset{0};  // MoveTo…: from there in metres, in radii, or (RandomRange) anywhere between least and greatest
    PositionOffsetType _offsetType = PositionOffsetType::Additive;  // MoveTo…
    bool _returnToInitialPositionAfterwards = false;                // MoveTo…
    PushpullAnimationDataReference _pushPullAnimationData;          // PushPull needs it
    AbilityDataReference _chainAbility;                             // UseAbility: the target uses it. MoveTo…: as it arrives
    bool _forceInterruptCurrentAction = false;                      // UseAbility, MoveTo…: at once, whatever it is doing
    DashAnimationDataReference _dashAnimationData;                  // MoveTo…; none: it walks
    DashAnimationDataReference _returnAnimationData;                // on the way back

    float EffectValue(float statDelta) const { return _effectValue * statDelta; }
    float PercentChance(float percentChanceDelta) const { return _percentChance + percentChanceDelta; }

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
