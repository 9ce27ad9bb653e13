/*
 * Describes a profile portrait, whose picture is preloaded through the sprite interface alone.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

/// A picture by which a player shows himself.
struct ProfilePortraitData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(ProfilePortraitData, StaticData)
    std::string _name;
    AssetReference _iconAsset;
    // If set, no inventory entry is needed; see IsUnlocked in ProfilePortraitUtility.cpp.
    bool _unlockedByDefault = false;

    // Empty because PopulateSpriteAssets reports the icon.
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
