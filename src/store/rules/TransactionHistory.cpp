/*
 * Lists the fields of a store transaction's record for FIELDS.
 */
#include "store/rules/TransactionHistory.h"

FIELDS(TransactionHistory, Id, AccountId, TransactionState, StoreEntryId, Receipt, LootGiven)
