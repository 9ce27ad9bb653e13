/*
 * Describes what client and server say to each other about the store: purchases, rotating stores,
 * redeem codes, currency and energy. Requests derive from BaseRequest and carry an account id,
 * except the one that creates a redeem code. Apart from that same call, the answers bring a
 * UserAccount. The Endpoint constants at the end tie a request type to its answer type and its
 * path, so picking the constant settles both types at compile time.
 */
#pragma once
#include "model/account/UserAccount.h"
#include "model/loot/LootData.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"
#include "model/store/RotatingStoreData.h"

// A declaration is enough here, as CreateRedeemCodeRequest holds the loot through Shared.
struct RedeemableLoot;

// The namespace text is the same as in StoreRequests.cpp, which keeps the enum beside the requests
// that use it.
ENUM_IN("Common.Network.RequestResponse", IAPStore, Unknown, Editor, GooglePlay, AppStore)

struct PurchaseStoreEntryRequest : BaseRequest {
    RECORD(PurchaseStoreEntryRequest, BaseRequest)
    std::string AccountID;
    StoreEntryDataReference StoreEntry;
    std::string IAPReceipt;  // these two only for real money
    std::string TransactionId;
    // Stays Unknown unless the caller names a store, so an unset store is not mistaken for a real
    // one.
    IAPStore Store = IAPStore::Unknown;
};
struct PurchaseStoreEntryResponse {
    RECORD(PurchaseStoreEntryResponse)
    std::vector<LootData> Loot;
    // The leading :: is needed because the member bears the name of its type; without it the name
    // would change its meaning within the struct, which C++ forbids.
    std::shared_ptr<::UserAccount> UserAccount;
};

struct StoreRefreshRequest : BaseRequest {
    RECORD(StoreRefreshRequest, BaseRequest)
    std::string AccountID;
    // A request that leaves this unset asks for the ItemShop.
    RotatingStoreType StoreType = RotatingStoreType::ItemShop;
    bool PlayerRefresh = false;
    std::string EventId;
};
struct StoreRefreshResponse {
    RECORD(StoreRefreshResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};
struct PurchaseRotatingStoreItemRequest : BaseRequest {
    RECORD(PurchaseRotatingStoreItemRequest, BaseRequest)
    std::string AccountID;
    RotatingStoreType StoreType = RotatingStoreType::ItemShop;
    int ItemIndex = 0;
    std::string EventId;
};
struct PurchaseRotatingStoreItemResponse {
    RECORD(PurchaseRotatingStoreItemResponse)
    std::shared_ptr<::UserAccount> UserAccount;
    std::vector<LootData> Loot;
};

struct ClaimRedeemCodeRequest : BaseRequest {
    RECORD(ClaimRedeemCodeRequest, BaseRequest)
    std::string AccountID;
    std::string RedeemCode;
};
struct ClaimRedeemCodeResponse {
    RECORD(ClaimRedeemCodeResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct AddCurrencyRequest : BaseRequest {
    RECORD(AddCurrencyRequest, BaseRequest)
    std::string AccountID;
    CurrencyDataReference Currency;
    int Amount = 0;
};
struct AddEnergyRequest : BaseRequest {
    RECORD(AddEnergyRequest, BaseRequest)
    std::string AccountID;
    EnergyDataReference Energy;
    bool FreeClaim = false;
};

// For developers and the server's own tools.

struct CreateRedeemCodeRequest : BaseRequest {
    RECORD(CreateRedeemCodeRequest, BaseRequest)
    Shared<::RedeemableLoot> RedeemableLoot;
    bool AdminOnly = false;
    bool OverwriteExistingRedeemCode = false;
};
struct CreateRedeemCodeResponse {
    RECORD(CreateRedeemCodeResponse)
    bool Success = false;
};

struct DebugStorePurchaseLimitResetRequest : BaseRequest {
    RECORD(DebugStorePurchaseLimitResetRequest, BaseRequest)
    std::string AccountID;
};
struct DebugStorePurchaseLimitResetResponse {
    RECORD(DebugStorePurchaseLimitResetResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

// The one endpoint here that states a Retry and a RewardSource; the others leave both to the
// defaults of Endpoint.
inline constexpr Endpoint<PurchaseStoreEntryRequest, PurchaseStoreEntryResponse> PURCHASE_STORE_ENTRY{
    {"api/store/purchasestoreentry", "PurchaseStoreEntry", Retry::Offered, RewardSource::StoreBundle}};
inline constexpr int GRANTED_TO_ANOTHER = 409;  // what was paid for went to the guild that played here then
inline constexpr Endpoint<StoreRefreshRequest, StoreRefreshResponse> REFRESH_ROTATING_STORE{
    {"api/store/refreshrotatingstore", "RefreshRotatingStore"}};
inline constexpr Endpoint<PurchaseRotatingStoreItemRequest, PurchaseRotatingStoreItemResponse> PURCHASE_ROTATING_STORE_ITEM{
    {"api/store/purchaserotatingstoreitem", "PurchaseRotatingStoreItem"}};
inline constexpr Endpoint<ClaimRedeemCodeRequest, ClaimRedeemCodeResponse> CLAIM_REDEEM_CODE{
    {"api/store/claimredeemcode", "ClaimRedeemCode"}};
// The answer is the UserAccount itself, with no response struct around it, as with ADD_ENERGY
// below.
inline constexpr Endpoint<AddCurrencyRequest, UserAccount> ADD_CURRENCY{{"api/store/addcurrency", "DebugAddCurrency"}};
inline constexpr Endpoint<AddEnergyRequest, UserAccount> ADD_ENERGY{{"api/store/addenergy", "AddEnergy"}};
// Gives the path alone and leaves out the second text that the endpoints above have.
inline constexpr Endpoint<CreateRedeemCodeRequest, CreateRedeemCodeResponse> CREATE_REDEEM_CODE{
    {"api/store/createredeemableloot"}};
inline constexpr Endpoint<DebugStorePurchaseLimitResetRequest, DebugStorePurchaseLimitResetResponse> RESET_STORE_PURCHASE_LIMITS{
    {"api/store/debugresetstorepurchaselimits"}};
