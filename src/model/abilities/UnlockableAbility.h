#pragma once
#include "model/abilities/IActiveAbility.h"
#include "model/data/IPreloadable.h"

struct AbilityData;

/// An ability at one level; the first of a list is level 1.
struct AbilityLevelData : IPreloadable {
    RECORD(AbilityLevelData)
    float _statValueDelta = 1;                     // times its effects' values
    float _percentChanceDelta = 0;                 // added to their chances
    float _buffStatModifierOverride = 0;           // unless 0, the value of whatever its buffs modify
    AbilityDataReference _overrideAbility;         // takes its place at this level
    CostCollectionDataReference _upgradeCostData;  // to reach this level
    std::string _description;

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

struct IUnlockableAbility {
    virtual ~IUnlockableAbility() = default;
    virtual AbilityData* Ability() const = 0;
    virtual const std::vector<AbilityLevelData>& LevelData() const = 0;
    /// The character's tier from which it is available.
    virtual int MinTier() const = 0;
    virtual const std::string& DefaultAbilityLevelDescription() const = 0;
};

/// The ability that the player triggers.
struct ActiveAbilityDataEntry : IPreloadable, IUnlockableAbility, IActiveAbility {
    RECORD(ActiveAbilityDataEntry)
    ActiveAbilityAimType _aimType = ActiveAbilityAimType::FixedSelf;  // how the player aims it
    TargetAffiliation _primaryTargetType = TargetAffiliation::Ally;
    int _minTier = 0;  // of the hero, from which on he has it
    AbilityDataReference _ability;
    std::string _defaultAbilityLevelDescription;  // before its first level
    std::vector<AbilityLevelData> _levelData;
    int _squadManaPoolCost = 0;  // in the arena

    AbilityData* Ability() const override { return _ability.Data(); }
    const std::vector<AbilityLevelData>& LevelData() const override { return _levelData; }
    int MinTier() const override { return _minTier; }
    const std::string& DefaultAbilityLevelDescription() const override { return _defaultAbilityLevelDescription; }
    ActiveAbilityAimType AimType() const override { return _aimType; }
    TargetAffiliation PrimaryTargetType() const override { return _primaryTargetType; }
    int SquadManaPoolCost() const override { return _squadManaPoolCost; }
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

/// An ability that a character gains at a tier.
struct UnlockableAbilityWrapper : IPreloadable, IUnlockableAbility {
    RECORD(UnlockableAbilityWrapper)
    AbilityDataReference _ability;
    int _minTier = 0;                             // of the hero, from which on he has it
    std::string _defaultAbilityLevelDescription;  // before its first level
    std::vector<AbilityLevelData> _levelData;

    AbilityData* Ability() const override { return _ability.Data(); }
    const std::vector<AbilityLevelData>& LevelData() const override { return _levelData; }
    int MinTier() const override { return _minTier; }
    const std::string& DefaultAbilityLevelDescription() const override { return _defaultAbilityLevelDescription; }
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
