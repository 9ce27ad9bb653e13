#pragma once
#include "model/costs/CostData.h"
#include "model/data/Dictionaries.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/loot/PrizeTierData.h"

/// What an alliance earns by the number of nodes that it cleared.
struct AllianceRaidPrizeTierData {
    RECORD(AllianceRaidPrizeTierData)
    AssetReference _iconAsset;
    int _minNodes = 0;
    int _maxNodes = 0;
    LootBoxDataReference _featuredLoot;
    Color _color{0, 0, 0, 0};
    bool _useShineyColor = false;
    std::vector<PrizeTierData> _prizeTiers;  // for each member, by his rank
};

/// One difficulty of a raid: a graph of battle nodes, and its prizes.
struct AllianceRaidData : StaticData, ISpritePreloadable {
    RECORD(AllianceRaidData, StaticData)
    std::string _name;
    std::string _description;
    AssetReference _backgroundAsset;
    int _recommendedLevel = 0;
    int _recommendedGear = 0;
    int _recommendedTier = 0;  // nothing reads it
    bool _isLocked = false;    // whatever the alliance has won
    CostData _cost;
    IntIntDictionary _maxStarsPerRaidNodeRanking;
    std::vector<AllianceRaidBattleNodeDataReference> _starterNodes;
    AllianceRaidBattleNodeDataReference _winNode;
    std::vector<AllianceRaidPrizeTierData> _raidNodePrizeTiers;
    LootBoxDataReference _lossLoot;
    CurrencyDataReference _allianceLossCompensationCurrency;
    int _allianceLossCompensationAmount = 0;
    Color _lossLootColor{0, 0, 0, 0};
    AssetReference _lossLootIconAsset;
    int _raidSimmingRequiredWinCount = 0;
    int _raidDuration = 0;
    AssetReference _mapPrefab;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};

struct AllianceRaidDataList {
    RECORD(AllianceRaidDataList)
    std::vector<AllianceRaidDataReference> list;
};
