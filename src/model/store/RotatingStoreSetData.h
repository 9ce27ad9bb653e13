#pragma once
#include "model/data/StaticData.h"
#include "model/store/StoreItemQuery.h"

/// What a rotating store sells to players who have a feature, or enough of something.
struct RotatingStoreSetData : StaticData {
    RECORD(RotatingStoreSetData, StaticData)
    CurrencyDataReference _currencyToCheck;
    EnergyDataReference _energyToCheck;
    int _amountToCheck = 0;
    FeatureUnlockDataReference _requiredFeatureUnlock;
    std::vector<StoreItemQuery> _storeItems;  // by slot
    CostCollection _overrideCostData;         // by slots already bought; the last one repeats
    bool _ignoreRefreshTimer = false;
    bool _autoRefreshWhenAllPurchased = false;
    bool _loadGachaShopFromRewardsScreen = false;
    std::string _descriptionText;
};
