/*
 * Ties an account and a store entry to a receipt and the loot given, starting out as Pending.
 */
#pragma once
#include "model/loot/LootData.h"

ENUM(TransactionState, Pending, Completed)

/// A purchase with real money.
struct TransactionHistory {
    RECORD(TransactionHistory)
    std::string Id;
    std::string AccountId;
    ::TransactionState TransactionState = ::TransactionState::Pending;
    std::string StoreEntryId;
    std::string Receipt;
    std::vector<LootData> LootGiven;
};
