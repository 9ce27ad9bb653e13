#pragma once
#include "model/costs/CostData.h"
#include "model/data/Dictionaries.h"

struct UserAccount;

/// Many fusions at once: which are possible, and what the first so many of them take.
struct BatchFusePlan {
    /// By the stone that grows, those that it consumes; lower tiers first. None builds on another.
    static IntIntListDictionary AllPossible(const UserAccount& account, int highestTier);

    BatchFusePlan() = default;
    BatchFusePlan(const UserAccount& account, const IntIntListDictionary& possible, int count);

    IntIntListDictionary Fusions;
    int SoftCurrencyCost = 0;  // stops at the most that an int holds
    std::vector<CostData> Materials;
    OrderedMap<int, int> ConsumedByTier;
};
