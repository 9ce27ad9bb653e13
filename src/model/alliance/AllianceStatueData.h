#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// What an altar in the alliance's hall can be built as.
struct AllianceStatueData : StaticData, IPreloadable {
    RECORD(AllianceStatueData, StaticData)
    std::string _statueName;
    std::string _statueDescription;
    AssetReference _statuePrefab;
    std::vector<LootBoxDataReference> _rewardsPerUpgrade;  // a day, from level 1

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};
