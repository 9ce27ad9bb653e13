#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// A feature that a player unlocks. Whether he has, the account knows under this record's id.
struct FeatureUnlockData : StaticData, ISpritePreloadable {
    RECORD(FeatureUnlockData, StaticData)
    AssetReference _iconAsset;
    std::string _name;
    std::string _unlockText;
    bool _displayUnlockFeature = false;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};

/// Which record gates which feature. There is one.
struct FeatureUnlockGlobalsData : StaticData {
    RECORD(FeatureUnlockGlobalsData, StaticData)
    FeatureUnlockDataReference _dungeons;
    FeatureUnlockDataReference _weaponQuests;
    FeatureUnlockDataReference _dailyDungeon;
    FeatureUnlockDataReference _cloneTower;
    FeatureUnlockDataReference _expeditions;
    FeatureUnlockDataReference _crafting;
    FeatureUnlockDataReference _mods;
    FeatureUnlockDataReference _manageCharactersPanel;
    FeatureUnlockDataReference _storePacks;  // nothing reads it
    FeatureUnlockDataReference _combatAutoPlay;
    FeatureUnlockDataReference _itemShop;
    FeatureUnlockDataReference _hardMode;  // nothing reads it: the campaign's _featureUnlock decides
    FeatureUnlockDataReference _modCampaign;
    FeatureUnlockDataReference _achievements;
    FeatureUnlockDataReference _challenges;
    FeatureUnlockDataReference _trainingXP;
    FeatureUnlockDataReference _events;
    FeatureUnlockDataReference _alliances;
    FeatureUnlockDataReference _energyRefresh;
    FeatureUnlockDataReference _formations;
    FeatureUnlockDataReference _news;
    FeatureUnlockDataReference _inventory;
    FeatureUnlockDataReference _pvpArena;
};
