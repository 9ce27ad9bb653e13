#pragma once
#include "model/achievements/AchievementDataList.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/SkinData.h"
#include "model/units/BestiaryTypes.h"
#include "model/units/UnitDisplayConfigData.h"

/// A kind of unit: a character that players collect, an enemy, a summoned creature, or the hidden one that directs an encounter.
struct UnitData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(UnitData, StaticData)
    std::vector<AbilityDataReference> _abilities;  // besides those of its class
    AbilityDataReference _deathAbility;            // its last act, before it is dead; instead of its class's
    AbilityDataReference _spawnAbility;            // its first act
    ClassDataReference _class;
    FactionDataReference _faction;
    BestiaryTypes _enemyBestiaryTypes = BestiaryTypes::None;  // its chapter of the tavern book; None: it isn't in it
    int _startingTier = 1;                                    // of a hero who joins
    bool _isMainBoss = false;                                 // has the great bar; Execute only takes a hundredth from it
    bool _isDebugCharacter = false;                           // players neither see nor get him
    bool _excludeFromShopsAndBundles = false;                 // nothing reads it
    bool _focusNearestTargetIfNoThreat = false;               // otherwise it stays passive until something threatens it
    std::string _name;
    AssetReference _iconAsset;
    AssetReference _modelAsset;
    AIStrategyDataReference _aiStrategy;
    MacroStateAIDataReference _homesScreenAI;  // of a hero, in the yard
    float _radius = 0.5f;                      // metres; ranges to it end there, and others keep out of it
    float _height = 1.8f;                      // metres
    float _scale = 1;                          // of its figure, its size and the reach of its abilities
    float _optimalRange = 0;                   // metres to its target, for MoveToOptimalRange
    float _sightRangeOverride = 0;             // metres at which it is provoked; 0: the globals' _defaultSightRange
    bool _lowPriorityTarget = false;           // left alone while a squad is after somebody else
    bool _dontRemoveOnDeath = false;           // its body stays
    float _deathTimerOverride = 5;             // seconds until its body is gone
    float _timeToLive = 0;                     // 0 is forever
    bool _moveOutOfHazards = false;            // walks round them; the player's also leave them
    bool _moveOutOfTells = false;              // only the player's do
    std::string _startingForm;                 // of its figure: see _unitForm
    std::vector<BuffDataReference> _startingBuffs;
    float _globalCooldownOverride = 0;       // seconds between two abilities; 0: the globals' _globalAbilityCooldownSeconds
    Color _overrideDeathColor{0, 0, 0, 0};   // transparent: the globals' _deathColor
    AchievementDataList _heartAchievements;  // his feats
    int _birthdayMonth = 0;
    int _birthdayDayOfMonth = 0;
    std::string _characterClassDescription;
    std::string _characterBiography;
    AssetReference _halfbodyIcon;
    SkinDataReference _defaultSkin;
    SkinDataReference _loyaltySkin;  // for those who have done all his feats
    SkinDataList _skins;
    ModBoardDataList _modBoards;
    UnitDisplayConfigData _tavernBookConfig;
    std::vector<std::string> Tags;  // see UnitTags.h

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
