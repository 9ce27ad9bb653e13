#pragma once
#include "model/achievements/AchievementDataList.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/SkinData.h"
#include "model/units/BestiaryTypes.h"
#include "model/units/UnitDisplayConfigData.h"

/// A kind of unit: a character that players collect, an enemy, a summoned creature, or the hidden one that directs an encounter.
struct UnitData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(UnitData, StaticData)
    std::vector<AbilityDataReference> _abilities;
    AbilityDataReference _deathAbility;
    AbilityDataReference _spawnAbility;
    ClassDataReference _class;
    FactionDataReference _faction;
    BestiaryTypes _enemyBestiaryTypes = BestiaryTypes::None;
    int _startingTier = 1;
    bool _isMainBoss = false;
    bool _isDebugCharacter = false;
    bool _excludeFromShopsAndBundles = false;
    bool _focusNearestTargetIfNoThreat = false;  // otherwise it stays passive until something threatens it
    std::string _name;
    AssetReference _iconAsset;
    AssetReference _modelAsset;
    AIStrategyDataReference _aiStrategy;
    MacroStateAIDataReference _homesScreenAI;
    float _radius = 0.5f;
    float _height = 1.8f;
    float _scale = 1;
    float _optimalRange = 0;
    float _sightRangeOverride = 0;
    bool _lowPriorityTarget = false;
    bool _dontRemoveOnDeath = false;
    float _deathTimerOverride = 5;
    float _timeToLive = 0;  // 0 is forever
    bool _moveOutOfHazards = false;
    bool _moveOutOfTells = false;
    std::string _startingForm;
    std::vector<BuffDataReference> _startingBuffs;
    float _globalCooldownOverride = 0;
    Color _overrideDeathColor{0, 0, 0, 0};
    AchievementDataList _heartAchievements;
    int _birthdayMonth = 0;
    int _birthdayDayOfMonth = 0;
    std::string _characterClassDescription;
    std::string _characterBiography;
    AssetReference _halfbodyIcon;
    SkinDataReference _defaultSkin;
    SkinDataReference _loyaltySkin;
    SkinDataList _skins;
    ModBoardDataList _modBoards;
    UnitDisplayConfigData _tavernBookConfig;
    std::vector<std::string> Tags;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
