#pragma once
#include "engine/base/AssetReference.h"
#include <set>
#include <vector>

using AssetSet = std::set<AssetReference>;

/// What a battle or a screen shows and must have loaded before: its own assets, and whatever it depends on.
struct IPreloadable {
    virtual ~IPreloadable() = default;
    virtual void PopulateAssets(AssetSet& set) const = 0;
    virtual void PopulateChildren(std::vector<const IPreloadable*>& list) const = 0;
};

/// What has icons and pictures.
struct ISpritePreloadable {
    virtual ~ISpritePreloadable() = default;
    virtual void PopulateSpriteAssets(AssetSet& set) const = 0;
    /// The key of the sheet that holds this sprite of the record.
    virtual std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const = 0;
};
