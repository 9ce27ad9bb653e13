#pragma once
#include "model/characters/ClassTypes.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

DICTIONARY(ClassCategoryTypeColorDictionary, ClassCategoryType, Color)

/// What a kind of unit starts from: its stats by level, and its abilities.
struct ClassData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(ClassData, StaticData)
    std::string _name;
    AssetReference _iconAsset;
    StatCurveDataReference _hitPoints;  // each stat by level
    StatCurveDataReference _manaPoints;
    StatCurveDataReference _manaPerSecond;
    StatCurveDataReference _physicalPower;  // of the two powers only the greater counts
    StatCurveDataReference _magicPower;
    StatCurveDataReference _healPower;
    StatCurveDataReference _moveSpeed;        // metres a second, times the globals' _moveSpeedDivider; 0 never moves
    StatCurveDataReference _physicalDefense;  // of the two defences only the greater counts
    StatCurveDataReference _magicDefense;
    StatCurveDataReference _pierceRating;
    StatCurveDataReference _blockAmountRating;
    StatCurveDataReference _blockChanceRating;
    StatCurveDataReference _critChanceRating;
    StatCurveDataReference _critDamageRating;
    StatCurveDataReference _aggroRating;   // per cent of what it does that enemies hold against it
    StatCurveDataReference _shieldPoints;  // the most that effects can give it; none: no shield holds
    StatCurveDataReference _debuffPowerRating;
    StatCurveDataReference _debuffResistanceRating;
    StatCurveDataReference _physicalAttackMultiplier;  // is added to _effectValue, divided by _damageTypeRatingDivider
    StatCurveDataReference _magicalAttackMultiplier;
    StatCurveDataReference _physicalDefenseMultiplier;  // twice the globals' _damageTypeRatingDefaultValue halves physical damage
    StatCurveDataReference _magicalDefenseMultiplier;
    AbilityDataReference _deathAbility;  // unless the unit has its own
    std::vector<AbilityDataReference> _spawnAbilities;
    std::vector<AbilityDataReference> _abilities;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
