/*
 * Declares the static record of a pet, which takes part in both general and sprite preloading. The
 * unit and the icon are reported through separate overrides.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// A companion for the home scene.
struct PetData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(PetData, StaticData)
    std::string _displayName;
    std::string _profileDescription;
    UnitDataReference _uniData;
    AssetReference _icon;
    float _homeScreenScaleMultiplier = 1;
    AchievementGroupDataReference _achievementGroup;  // which earn it

    // Empty because the record has no general asset of its own: the icon is reported as a sprite,
    // the unit as a child.
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
