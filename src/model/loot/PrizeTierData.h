#pragma once
#include "model/data/StaticDataReference.h"

ENUM(PrizeRankType, Rank, Percentile)

/// A band of ranks, and what it earns.
struct PrizeTierData {
    RECORD(PrizeTierData)
    AssetReference _iconAsset;
    std::string _rankTitle;
    PrizeRankType _rankType = PrizeRankType::Rank;
    int _minRank = 0;  // Rank
    int _maxRank = 0;
    float _percentileRank = 0;  // Percentile: 0.1 is the first tenth of those behind all Rank tiers
    LootBoxDataReference _lootBox;
    int _battleBannerBaseValue = 0;
};
