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
    StatType _statType = StatType::HitPoints;
    StatType _statTypeAdd = StatType::HitPoints;
    UnitCapability _unitCapability = UnitCapability::Move;
    std::string _tag;
};

/// What a buff shows instead of its usual effects from a number of stacks on.
struct StackedEffect {
    RECORD(StackedEffect)
    int MinStackCount = 0;
    std::unique_ptr<::MeshFx> MeshFx;
    std::unique_ptr<CastFXLocatorPair> OngoingFx;
};

/// A state that a unit is in for a while, good or bad.
struct BuffData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(BuffData, StaticData)
    bool _hiddenOnUI = false;
    AssetReference _iconAsset;
    AssetReference _miniIconAsset;
    std::string _displayName;
    std::string _displayDescription;
    float _duration = 0;  // 0 and less never end by time
    std::unique_ptr<CastFXLocatorPair> _ongoingFx;
    std::unique_ptr<MeshFx> _meshFx;
    std::vector<StackedEffect> _stackedFx;
    bool _bakeStatModifiers = false;
    bool _applyDebuffResistanceCheck = false;
    bool _bypassImmunityChecks = false;
    std::vector<StatModifier> _statModifiers;
    std::vector<UnitCapability> _preventUnitCapabilities;
    std::vector<ImmunityData> _immunities;
    std::vector<std::string> _tags;
    std::vector<DamageTags> _overrideDamageTags;
    bool _allowDuplicates = false;
    bool _consumeOnTrigger = false;
    int _stackLimit = 1;
    bool _notRemovable = false;
    float _tickRate = 0;
    std::vector<EffectData> _tickEffects;
    std::vector<EffectData> _startEffects;
    std::vector<EffectData> _endEffects;
    TriggerType _triggerType = TriggerType::None;
    bool _triggerEffectsTargetTriggerSource = false;
    std::vector<EffectData> _triggerEffects;

    bool Stackable() const { return !_allowDuplicates && _stackLimit > 1; }

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
