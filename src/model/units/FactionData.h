#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

/// The people that a unit belongs to.
struct FactionData : StaticData, ISpritePreloadable {
    RECORD(FactionData, StaticData)
    std::string _name;
    std::string _description;  // only docs/world.md tells it
    std::string _displayCode;
    Color _displayCodeColor{0, 0, 0, 0};
    AssetReference _iconAsset;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
