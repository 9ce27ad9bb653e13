#pragma once
#include "model/abilities/AbilityData.h"
#include "model/abilities/MeshFx.h"
#include "model/stats/StatModifier.h"

/// What a unit can do unless a buff takes it away.
ENUM(UnitCapability, Move, CastBasicAbility, CastActiveAbility, CanBeTargetedByEnemies, Render, CanUserInteractWith,
     CastTaggedAbilities, GiveMoveCommands, GiveHoldCommands, GiveTargetingCommands)
ENUM(ImmunityType, StatReduction, UnitCapability, Flinch, Tags, PushPull, Death, StatAddition)
ENUM(TriggerType, None, ImmunityActivated, OnShieldPointsDecremented, OnBlockActivated, OnSourceDeath)

struct ImmunityData {
    RECORD(ImmunityData)
    ImmunityType _immunityType = ImmunityType::StatReduction;
    StatType _statType = StatType::HitPoints;     // StatReduction: effects below 0, and buffs that modify it by less than 1
    StatType _statTypeAdd = StatType::HitPoints;  // StatAddition: effects above 0, and buffs that modify it by more than 1
    UnitCapability _unitCapability = UnitCapability::Move;  // UnitCapability: buffs that take it away
    std::string _tag;                                       // Tags: buffs with this tag, and effects whose _tag it is
};

/// What a buff shows from a number of stacks on. Of a list the last one counts that is reached.
struct StackedEffect {
    RECORD(StackedEffect)
    int MinStackCount = 0;
    std::unique_ptr<::MeshFx> MeshFx;
    std::unique_ptr<CastFXLocatorPair> OngoingFx;
};

/// A state that a unit is in for a while, good or bad.
struct BuffData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(BuffData, StaticData)
    bool _hiddenOnUI = false;       // neither icons nor words tell of it
    AssetReference _iconAsset;      // flies up when it is given
    AssetReference _miniIconAsset;  // in lists, and over the unit's head
    std::string _displayName;
    std::string _displayDescription;
    float _duration = 0;                            // 0 and less never end by time
    std::unique_ptr<CastFXLocatorPair> _ongoingFx;  // as long as it lasts
    std::unique_ptr<MeshFx> _meshFx;                // how the unit looks meanwhile
    std::vector<StackedEffect> _stackedFx;
    bool _bakeStatModifiers = false;  // of one with which a unit begins: they become its stats, and all else of it is left out
    bool _applyDebuffResistanceCheck = false;              // resisted by chance: DebuffPowerRating against DebuffResistRating
    bool _bypassImmunityChecks = false;                    // takes hold whatever the unit is immune to
    std::vector<StatModifier> _statModifiers;              // once, however many stacks there are
    std::vector<UnitCapability> _preventUnitCapabilities;  // what the unit can't do meanwhile
    std::vector<ImmunityData> _immunities;
    std::vector<std::string> _tags;               // some have a meaning of their own: see BuffTags.h
    std::vector<DamageTags> _overrideDamageTags;  // of the damage that its effects do; none: DoT
    bool _allowDuplicates = false;                // given again, it is there twice
    bool _consumeOnTrigger = false;               // ends when it was triggered, or as soon as a start effect took hold
    int _stackLimit = 1;  // a further stack renews its time and start effects; beyond the limit, as with 1, nothing happens
    bool _notRemovable = false;  // only time or a cleansing by tag ends it; all others go with the last shield point
    float _tickRate = 0;         // seconds; the first tick comes at once
    std::vector<EffectData> _tickEffects;
    std::vector<EffectData> _startEffects;            // and with each further stack
    std::vector<EffectData> _endEffects;              // however it ends
    TriggerType _triggerType = TriggerType::None;     // what sets off the following
    bool _triggerEffectsTargetTriggerSource = false;  // whoever struck the unit gets them, not the unit
    std::vector<EffectData> _triggerEffects;

    bool Stackable() const { return !_allowDuplicates && _stackLimit > 1; }

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
