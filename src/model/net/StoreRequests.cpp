/*
 * Registers the JSON fields of the store's requests and answers under one shared namespace. A
 * member has to stand in its type's list here to take part in the exchange. The full
 * RedeemableLoot type is included because the header merely declares it, while the field that
 * holds it is registered here.
 */
#include "model/net/StoreRequests.h"
#include "model/loot/RedeemableLoot.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(PurchaseStoreEntryRequest, AccountID, StoreEntry, IAPReceipt, TransactionId, Store)
FIELDS(PurchaseStoreEntryResponse, Loot, UserAccount)
FIELDS(StoreRefreshRequest, AccountID, StoreType, PlayerRefresh, EventId)
FIELDS(StoreRefreshResponse, UserAccount)
FIELDS(PurchaseRotatingStoreItemRequest, AccountID, StoreType, ItemIndex, EventId)
FIELDS(PurchaseRotatingStoreItemResponse, UserAccount, Loot)
FIELDS(ClaimRedeemCodeRequest, AccountID, RedeemCode)
FIELDS(ClaimRedeemCodeResponse, Loot, UserAccount)
FIELDS(AddCurrencyRequest, AccountID, Currency, Amount)
FIELDS(AddEnergyRequest, AccountID, Energy, FreeClaim)
FIELDS(CreateRedeemCodeRequest, RedeemableLoot, AdminOnly, OverwriteExistingRedeemCode)
FIELDS(CreateRedeemCodeResponse, Success)
FIELDS(DebugStorePurchaseLimitResetRequest, AccountID)
FIELDS(DebugStorePurchaseLimitResetResponse, UserAccount)
