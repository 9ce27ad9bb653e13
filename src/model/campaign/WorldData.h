/*
 * Describes a world as a static record that ties its texts, pictures, music and scene to the
 * battles fought in it, and takes part in preloading with its sprites only.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// A chapter of a campaign.
struct WorldData : StaticData, ISpritePreloadable {
    RECORD(WorldData, StaticData)
    std::string _name;
    std::string _description;  // only docs/world.md tells it
    AssetReference _backgroundAsset;
    AssetReference _campaignCardAsset;
    // The order matters: a battle opens once each one before it has a star.
    std::vector<BattleDataReference> _battles;
    AssetReference _dungeonMusic;
    AssetReference _raidMusic;  // of all battles that are no dungeons
    AssetReference _dungeonScene;
    bool _allowTilesetForDailyDungeon = false;

    // Covers the background and the card; the music and the scene aren't added here.
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};

struct WorldDataList {
    RECORD(WorldDataList)
    std::vector<WorldDataReference> list;
};
using WorldDataReferenceAssetReferenceDictionary = Pairs<WorldDataReference, AssetReference>;
