/*
 * Names the fields of a purchase record for its RECORD declaration.
 */
#include "model/store/TransactionHistory.h"

FIELDS(TransactionHistory, Id, AccountId, TransactionState, StoreEntryId, Receipt, LootGiven)
