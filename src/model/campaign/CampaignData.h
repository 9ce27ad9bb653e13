#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// Worlds in the order in which they are played.
struct CampaignData : StaticData, ISpritePreloadable {
    RECORD(CampaignData, StaticData)
    std::string _name;
    bool _parallelWorldUnlock = false;  // no world waits for the one before it
    std::vector<WorldDataReference> _worlds;
    FeatureUnlockDataReference _featureUnlock;
    std::string _helpTextId;
    std::string _campaignCardSelectTitle;  // instead of the name
    AssetReference _campaignCardSelectImage;
    AssetReference _campaignPanelWorldSelectBG;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};

struct CampaignDataList {
    RECORD(CampaignDataList)
    std::vector<CampaignDataReference> list;
};
