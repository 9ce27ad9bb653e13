#pragma once
#include <vector>

struct CurrencyData;
struct LootData;

/// What recruits are paid with: the first currency among the loot that is neither gold nor gems. Or nothing.
const CurrencyData* PullCurrencyOf(const std::vector<LootData>& loot);
