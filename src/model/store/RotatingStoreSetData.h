#pragma once
#include "model/data/StaticData.h"
#include "model/store/StoreItemQuery.h"

/// What a rotating store sells to players who have a feature, or enough of something.
struct RotatingStoreSetData : StaticData {
    RECORD(RotatingStoreSetData, StaticData)
    CurrencyDataReference _currencyToCheck;  // which the player needs, _amountToCheck of it
    EnergyDataReference _energyToCheck;      // or of this
    int _amountToCheck = 0;
    FeatureUnlockDataReference _requiredFeatureUnlock;
    std::vector<StoreItemQuery> _storeItems;       // by slot
    CostCollection _overrideCostData;              // by slots already bought; the last one repeats
    bool _ignoreRefreshTimer = false;              // doesn't show when new wares come
    bool _autoRefreshWhenAllPurchased = false;     // new wares cost nothing then
    bool _loadGachaShopFromRewardsScreen = false;  // nothing reads it
    std::string _descriptionText;
};
