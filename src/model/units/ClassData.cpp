/*
 * Gathers what a class brings along for preloading: assets, dependencies and its icon. The ability
 * on death is folded into the class, so its assets count as the class's own and it isn't listed as
 * a child. The other abilities are handed on as children.
 */
#include "model/units/ClassData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ClassData, _name, _iconAsset, _hitPoints, _manaPoints, _manaPerSecond, _physicalPower, _magicPower, _healPower, _moveSpeed,
       _physicalDefense, _magicDefense, _pierceRating, _blockAmountRating, _blockChanceRating, _critChanceRating,
       _critDamageRating, _aggroRating, _shieldPoints, _debuffPowerRating, _debuffResistanceRating, _physicalAttackMultiplier,
       _magicalAttackMultiplier, _physicalDefenseMultiplier, _magicalDefenseMultiplier, _deathAbility, _spawnAbilities,
       _abilities)

void ClassData::PopulateAssets(AssetSet& set) const {
    // A class without an ability on death adds nothing here.
    if (auto* ability = PreloadableUtility::PreloadableOf(_deathAbility))
        ability->PopulateAssets(set);
}

// Of the ability on death only what it depends on: its own content is added above.
void ClassData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChildren(_abilities, list);
    if (auto* ability = PreloadableUtility::PreloadableOf(_deathAbility))
        ability->PopulateChildren(list);
    // Listed as children like _abilities, so PopulateAssets leaves out the content of both.
    PreloadableUtility::PopulateChildren(_spawnAbilities, list);
}

void ClassData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

std::string_view ClassData::GetPreferedSpriteSheet(const AssetReference&) const {
    // The icon is the one sprite that a class has, so the argument makes no difference.
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
