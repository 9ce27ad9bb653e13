#pragma once
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"
#include "model/loot/IItemData.h"

/// A resource that battles cost and that comes back with time. Times are in seconds.
struct EnergyData : StaticData, ItemData<EnergyData> {
    RECORD(EnergyData, StaticData)
    AssetReference _iconAsset;
    std::string _name;
    std::string _description;
    int _refreshRate = 0;
    int _refreshAmount = 0;
    StatCurveDataReference _maxEnergyPerLevel;
    CostCollection _paidRefreshCosts;  // of the day's first, second and further refills; the last one repeats
    bool _paidRefreshAllowed = false;
    int _paidRefreshAmount = 0;
    int _freeEnergyRate = 0;  // 0: none is free
    int _freeEnergyAmount = 0;
    bool _hideInInventory = false;
    bool _hideInRewards = false;
    bool _hideIconInCostDisplay = false;
    std::string _overrideDisplayCost;
};

struct EnergyDataList {
    RECORD(EnergyDataList)
    std::vector<EnergyDataReference> list;
};
