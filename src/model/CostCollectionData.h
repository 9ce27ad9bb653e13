#pragma once
#include "model/CostData.h"
#include "model/StaticData.h"

/// Prices that several records share.
struct CostCollectionData : StaticData {
    RECORD(CostCollectionData, StaticData)
    std::vector<CostData> _costs;
};
