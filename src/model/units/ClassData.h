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
    StatCurveDataReference _hitPoints;
    StatCurveDataReference _manaPoints;
    StatCurveDataReference _manaPerSecond;
    StatCurveDataReference _physicalPower;
    StatCurveDataReference _magicPower;
    StatCurveDataReference _healPower;
    StatCurveDataReference _moveSpeed;
    StatCurveDataReference _physicalDefense;
    StatCurveDataReference _magicDefense;
    StatCurveDataReference _pierceRating;
    StatCurveDataReference _blockAmountRating;
    StatCurveDataReference _blockChanceRating;
    StatCurveDataReference _critChanceRating;
    StatCurveDataReference _critDamageRating;
    StatCurveDataReference _aggroRating;
    StatCurveDataReference _shieldPoints;
    StatCurveDataReference _debuffPowerRating;
    StatCurveDataReference _debuffResistanceRating;
    StatCurveDataReference _physicalAttackMultiplier;
    StatCurveDataReference _magicalAttackMultiplier;
    StatCurveDataReference _physicalDefenseMultiplier;
    StatCurveDataReference _magicalDefenseMultiplier;
    AbilityDataReference _deathAbility;
    std::vector<AbilityDataReference> _spawnAbilities;
    std::vector<AbilityDataReference> _abilities;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
