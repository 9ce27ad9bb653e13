/*
 * Describes a profile title: its text, the gradient that colours it, and a frame that is preloaded
 * as a sprite.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

/// A banner with a title, shown beside a player's name.
struct ProfileTitleData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(ProfileTitleData, StaticData)
    std::string _displayText;
    AssetReference _frameAsset;
    // Otherwise the title has to be in the account's ProfileTitles.
    bool _unlockedByDefault = false;
    Gradient _textColor;

    // Empty because PopulateSpriteAssets reports the frame.
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
