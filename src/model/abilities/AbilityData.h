#pragma once
#include "model/abilities/AbilityTargeting.h"
#include "model/abilities/AbilityUsageCondition.h"
#include "model/data/StaticData.h"

ENUM_IN("QLV.Units", FacingType, TargetInitialPosition, TrackTarget, KeepCurrent, FixedAngle, WorldSpacePoint)
ENUM_IN("QLV.Units", AbilityAnimationType, WeaponBasic, WeaponSpecial, Spell, None)
ENUM_IN("QLV.Units", AIAbilityPriority, Normal, Low)
ENUM_IN("QLV.Units", TargetPriorityOverride, None, Random, Closest, Farthest, PreferHealers, PreferTanks, PreferDPS, PreferRanged,
        PreferMelee)
ENUM_IN("QLV.Units", DamageTags, Melee, Projectile, Casted, Summon, DoT, AoE)

/// An effect that an ability delivers, when, and to whom.
struct AbilityPayload : IPreloadable {
    RECORD(AbilityPayload)
    std::unique_ptr<CastFXLocatorPair> _onPayloadExecute;
    std::unique_ptr<CastFXLocatorPair> _onPayloadExecuteAimTargets;
    float _deliveryDelaySeconds = 0;
    std::unique_ptr<EffectData> _abilityEffect;
    bool _additionalTargeting = false;
    std::unique_ptr<AbilityTargeting> _abilityTargeting;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

/// How an ability is aimed, how long it takes, what it delivers and what it shows.
struct AbilityData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(AbilityData, StaticData)
    std::string _displayName;
    std::string _displayDescription;
    AssetReference _abilityIconAsset;
    bool _showsRaidWarning = false;
    AIAbilityPriority _aiAbilityPriority = AIAbilityPriority::Normal;
    float _startingCooldown = 0;
    float _cooldown = 0;
    bool _offGlobalCooldown = false;
    int _manaCost = 0;
    AbilityUsageConditionList _conditions;
    int _aimTargetCount = 0;
    float _aimTargetRange = 0;
    bool _infiniteRange = false;
    bool _allowTargetStacking = false;
    TargetPriorityOverride _aimTargetPriorityOverride = TargetPriorityOverride::None;
    bool _backUpToMaxRange = false;
    bool _dashToTarget = false;
    DashAnimationDataReference _dashAnimationData;
    float _maxDashDistance = 0;
    bool _recheckAimTargetsAtExecution = true;
    bool _requireLineOfSight = false;
    std::vector<TargetingFilter> _targetRequirements;
    AbilityAnimationType _animationType = AbilityAnimationType::WeaponBasic;
    int _castingLoopAnimationId = 0;
    int _castingExecuteAnimationId = 0;
    bool _reverseAnimation = false;
    bool _loopExecuteAnimation = false;
    std::vector<AbilityPayload> _abilityPrecastPayloads;
    std::unique_ptr<CastFXGroup> _castFx;
    float _castTime = 0;
    bool _ignoreAccuracy = false;
    bool _isSelfCancelable = true;
    bool _isInterruptable = true;
    bool _isInterruptableByPlayerCommands = true;
    float _abilityDuration = 0.75f;
    float _selfCancelableDelaySeconds = 0.5f;
    FacingType _facing = FacingType::TargetInitialPosition;
    float _facingAngle = 0;
    Vec3 _facingWorldPoint{0};
    bool _lockTargetPositionAtStart = true;
    bool _persistAllTells = false;
    float _tickRate = 1;
    std::vector<AbilityPayload> _abilityStartPayloads;
    std::vector<AbilityPayload> _abilityTickPayloads;
    std::vector<AbilityPayload> _abilityEndPayloads;
    std::vector<std::string> _tags;
    std::vector<DamageTags> _damageTags;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};

struct AbilityDataList {
    RECORD(AbilityDataList)
    std::vector<AbilityDataReference> list;
};
