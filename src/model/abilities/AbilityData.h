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

/// An effect that an ability, a projectile or a dash delivers, and to whom.
struct AbilityPayload : IPreloadable {
    RECORD(AbilityPayload)
    std::unique_ptr<CastFXLocatorPair> _onPayloadExecute;            // on its user
    std::unique_ptr<CastFXLocatorPair> _onPayloadExecuteAimTargets;  // on each target, or where it strikes the ground
    float _deliveryDelaySeconds = 0;  // seconds after the start or tick; of an end payload 0, or less to come before it
    std::unique_ptr<EffectData> _abilityEffect;           // needed; one of type Nothing only shows something
    bool _additionalTargeting = false;                    // whether it finds its own targets; else it takes those of the cast
    std::unique_ptr<AbilityTargeting> _abilityTargeting;  // counts only with that

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

/// How an ability is aimed, how long it takes, what it delivers and what it shows.
struct AbilityData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(AbilityData, StaticData)
    std::string _displayName;
    std::string _displayDescription;
    AssetReference _abilityIconAsset;
    bool _showsRaidWarning = false;                                    // a banner names it, and its _castTime
    AIAbilityPriority _aiAbilityPriority = AIAbilityPriority::Normal;  // Low is a plain attack, for UseBasicAttack
    float _startingCooldown = 0;                                       // seconds; an enemy's run from when he is first provoked
    float _cooldown = 0;                                               // seconds after its end
    bool _offGlobalCooldown = false;                                   // needs no pause after another ability, and causes none
    int _manaCost = 0;                                                 // of his ManaPoints; he waits until he has them
    AbilityUsageConditionList _conditions;                             // all must hold before he chooses it himself
    int _aimTargetCount = 0;                                           // 0: it needs no target
    float _aimTargetRange = 0;                                         // metres to the target's edge, times his scale
    bool _infiniteRange = false;
    bool _allowTargetStacking = false;  // too few targets are struck again, a _tickRate later
    TargetPriorityOverride _aimTargetPriorityOverride = TargetPriorityOverride::None;  // instead of what his profile says
    bool _backUpToMaxRange = false;                    // whoever is nearer leaps back to the edge of its range first
    bool _dashToTarget = false;                        // gets into range by a leap, not on foot
    DashAnimationDataReference _dashAnimationData;     // of both; none: the globals' _defaultDashAnimation
    float _maxDashDistance = 0;                        // metres; he runs the rest before. 0: no limit
    bool _recheckAimTargetsAtExecution = true;         // breaks off when no target is valid any more
    bool _requireLineOfSight = false;                  // no wall may be between
    std::vector<TargetingFilter> _targetRequirements;  // all must pass; the first MatchesAfiiliation tells the AI whom it is for
    AbilityAnimationType _animationType = AbilityAnimationType::WeaponBasic;  // Weapon… counts only without a _castTime
    int _castingLoopAnimationId = 0;                      // during _castTime: "casting loop …" of content/world/rig.xml
    int _castingExecuteAnimationId = 0;                   // of a Spell, and after any _castTime: "casting execute …" there
    bool _reverseAnimation = false;                       // plays that backwards
    bool _loopExecuteAnimation = false;                   // nothing reads it
    std::vector<AbilityPayload> _abilityPrecastPayloads;  // as _castTime begins, whatever becomes of the cast
    std::unique_ptr<CastFXGroup> _castFx;
    float _castTime = 0;            // seconds at the usual CastSpeed, before the start payloads
    bool _ignoreAccuracy = false;   // never misses
    bool _isSelfCancelable = true;  // during _castTime he may break it off himself
    bool _isInterruptable = true;   // off: until _selfCancelableDelaySeconds are over, no stun, push or flinch stops him
    bool _isInterruptableByPlayerCommands = true;  // an order breaks it off at any time
    float _abilityDuration = 0.75f;                // seconds at the usual SkillSpeed, after _castTime; what is due later is lost
    float _selfCancelableDelaySeconds = 0.5f;      // of these, after which anything may break it off
    FacingType _facing = FacingType::TargetInitialPosition;  // where he turns to before he begins
    float _facingAngle = 0;                                  // FixedAngle: degrees, clockwise from the scene's z
    Vec3 _facingWorldPoint{0};                               // WorldSpacePoint
    bool _lockTargetPositionAtStart = true;  // areas lie where the targets stood when the cast began, or else where they are
    bool _persistAllTells = false;           // shows the red zones of all payloads at once, not only the next
    float _tickRate = 1;                     // seconds
    std::vector<AbilityPayload> _abilityStartPayloads;  // as soon as _castTime is over
    std::vector<AbilityPayload> _abilityTickPayloads;   // every _tickRate, first after one
    std::vector<AbilityPayload> _abilityEndPayloads;    // after _abilityDuration
    std::vector<std::string> _tags;       // by which buffs (CastTaggedAbilities) and battles (_disallowAbilityTags) forbid it
    std::vector<DamageTags> _damageTags;  // by which ratings change its damage, such as MeleeDamageMultiplierRating

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};

struct AbilityDataList {
    RECORD(AbilityDataList)
    std::vector<AbilityDataReference> list;
};
