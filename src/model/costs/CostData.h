#pragma once
#include "model/costs/ICostCollection.h"
#include "model/data/StaticDataReference.h"

struct IItemData;

/// A price, in one currency, energy or craft item.
struct CostData {
    VALUE(CostData)
    CurrencyDataReference _currency;
    EnergyDataReference _energy;
    CraftItemDataReference _craftItem;
    int _amount = 0;
    bool _isAllianceCost = false;  // paid from the alliance's funds

    CostData(IItemData* data, int amount);
    /// What is paid with, or nothing.
    IItemData* Data() const;
};

/// Rising or alternative prices.
struct CostCollection final : ICostCollection {
    RECORD(CostCollection)
    std::vector<CostData> _costs;

    const std::vector<CostData>& Costs() const override { return _costs; }
    /// The price of the first, second or further time (from 0); the last one repeats. There must be one.
    const CostData& At(int time) const;
};
