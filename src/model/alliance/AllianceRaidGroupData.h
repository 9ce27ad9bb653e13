#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// A raid as the player chooses it, with its difficulties from the first that opens to the last.
struct AllianceRaidGroupData : StaticData, ISpritePreloadable {
    RECORD(AllianceRaidGroupData, StaticData)
    std::string _name;
    std::string _description;
    AssetReference _backgroundAsset;
    std::vector<AllianceRaidDataReference> _raidDifficulties;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
