/*
 * Lists a unit's fields and gathers what it brings along for preloading. The class is folded in:
 * its assets and children are added as if they were the unit's own. The two icons go separately
 * through PopulateSpriteAssets, and GetPreferedSpriteSheet tells which sheet each belongs to.
 */
#include "model/units/UnitData.h"
#include "model/data/PreloadableUtility.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(UnitData, _abilities, _deathAbility, _spawnAbility, _class, _faction, _enemyBestiaryTypes, _startingTier, _isMainBoss,
       _isDebugCharacter, _excludeFromShopsAndBundles, _focusNearestTargetIfNoThreat, _name, _iconAsset, _modelAsset, _aiStrategy,
       _homesScreenAI, _radius, _height, _scale, _optimalRange, _sightRangeOverride, _lowPriorityTarget, _dontRemoveOnDeath,
       _deathTimerOverride, _timeToLive, _moveOutOfHazards, _moveOutOfTells, _startingForm, _startingBuffs,
       _globalCooldownOverride, _overrideDeathColor, _heartAchievements, _birthdayMonth, _birthdayDayOfMonth,
       _characterClassDescription, _characterBiography, _halfbodyIcon, _defaultSkin, _loyaltySkin, _skins, _modBoards,
       _tavernBookConfig, Tags)
NOT_IN_JSON(UnitData, _enemyBestiaryTypes, _tavernBookConfig)

// The class's content belongs to the unit's own; the class isn't loaded by itself.
void UnitData::PopulateAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_modelAsset, set);
    if (auto* unitClass = PreloadableUtility::PreloadableOf(_class))
        unitClass->PopulateAssets(set);
}

// Skins aren't among the children: UnitWrapperData adds the assets of the one that is worn. What
// the class's ability on death depends on is added even if the unit has its own ability to replace
// it.
void UnitData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChild(_spawnAbility, list);
    PreloadableUtility::PopulateChildren(_abilities, list);
    if (auto* unitClass = PreloadableUtility::PreloadableOf(_class))
        unitClass->PopulateChildren(list);
    PreloadableUtility::PopulateChild(_deathAbility, list);
    PreloadableUtility::PopulateChildren(_startingBuffs, list);
}

void UnitData::PopulateSpriteAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_iconAsset, set);
    PreloadableUtility::PopulateAsset(_halfbodyIcon, set);
}

std::string_view UnitData::GetPreferedSpriteSheet(const AssetReference& assetReference) const {
    // Compares addresses, not contents, so the caller must pass this unit's own _halfbodyIcon; a
    // copy of it would get the default sheet.
    return &assetReference == &_halfbodyIcon ? PreloadableUtility::KEY_SPRITE_SHEET_SKINS
                                             : PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
