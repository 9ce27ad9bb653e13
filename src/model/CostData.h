#pragma once
#include "model/StaticDataReference.h"

/// A price, in one currency, energy or craft item.
struct CostData {
    VALUE(CostData)
    CurrencyDataReference _currency;
    EnergyDataReference _energy;
    CraftItemDataReference _craftItem;
    int _amount = 0;
    bool _isAllianceCost = false;
};

/// Rising or alternative prices.
struct CostCollection {
    RECORD(CostCollection)
    std::vector<CostData> _costs;
};
