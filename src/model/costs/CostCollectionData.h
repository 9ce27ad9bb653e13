/*
 * Makes a price list a static record of its own, readable through the ICostCollection interface.
 */
#pragma once
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"

/// Prices that several records share.
struct CostCollectionData : StaticData, ICostCollection {
    RECORD(CostCollectionData, StaticData)
    std::vector<CostData> _costs;

    const std::vector<CostData>& Costs() const override { return _costs; }
};
