/*
 * Carries a purchase from the player's click to the server's grant. InitiatePurchase notes the
 * product in _purchaseInProgress and waits until that is cleared. The platform answers through
 * ProcessPurchase or OnPurchaseFailed; on success CompletePurchaseAsync has the server grant the
 * loot, leaves it in _purchaseLoot and clears the note. Leftover purchases take the same path, but
 * their reward is shown directly. _serverPurchaseInProgress keeps grants from overlapping, and the
 * preferences remember the paying guild of each transaction.
 */
#include "store/IAPPurchasingManager.h"
#include "account/AccountManager.h"
#include "account/LoginKeys.h"
#include "account/LPSKManager.h"
#include "account/ServerAction.h"
#include "engine/base/FlagGuard.h"
#include "engine/base/MemberName.h"
#include "engine/device/Analytics.h"
#include "engine/device/Preferences.h"
#include "engine/device/SignIn.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/data/Records.h"
#include "model/store/StoreEntryData.h"
#include "net/NetworkSettings.h"
#include "rewards/RewardState.h"
#include "services/AnalyticsManager.h"
#include "services/GameStateManager.h"
#include "services/Settings.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Reopen.h"

static constexpr const char* PURCHASE_ERROR = "Purchase Error";

/// Under which the preferences keep the guild that has paid.
static std::string PayerKey(const StoreProduct& product) { return "PaidBy " + product.TransactionId; }

// Compares whichever string member is passed, the product id or the transaction id, and returns
// the first match, or nothing.
static std::optional<StoreProduct> FindUnfinished(std::string StoreProduct::* field, const std::string& value) {
    for (StoreProduct& product : Purchases::Unfinished())
        if (product.*field == value)
            return std::move(product);
    return {};
}

static bool IsUnfinished(const StoreProduct& product) {
    return FindUnfinished(&StoreProduct::TransactionId, product.TransactionId).has_value();
}

// Confirms first and forgets the payer afterwards. In the other order, an interruption in between
// would leave a pending purchase without a payer, and the next guild to sign in could receive it.
static void Finish(const StoreProduct& product) {
    Purchases::Confirm(product);
    Preferences::Delete(PayerKey(product));
}

/// Stands in for the platform's own dialog where there is no real store.
static Task<bool> AskPlayer(StoreProduct product) {
    const StoreEntryData* entry = IAPPurchasingManager::GetStoreEntryForIapId(product.Id);
    // Shared with the callback, which the panel may keep longer than this coroutine runs. It stays
    // false if the panel closes without an answer.
    auto answer = std::make_shared<bool>(false);
    auto* panel = Reopen<ConfirmYesNoPanel>();
    panel->ShowMessage("Practice Store",
                       Format("{0} for {1}?\nThis is only practice. Nobody is charged.", entry ? entry->_title : product.Id,
                              QLVPurchaseButton::PriceOf(product)),
                       [answer](bool yes) { *answer = yes; });
    while (panel->State() == PanelState::Open)
        co_await NextFrame();
    co_return *answer;
}

void IAPPurchasingManager::Initialize() {
    ServiceLocator::Populate(_accountManager, _gameStateManager);
    std::vector<StoreProduct> catalog;
    for (const StoreEntryData* entry : AllRecords<StoreEntryData>())
        if (entry->_useIAP)
            catalog.push_back({.Id = entry->_iapIdentifier, .LocalizedPrice = entry->_iapCost});
    Purchases::Local.AskPlayer = AskPlayer;
    Purchases::Initialize(std::move(catalog), this);
}

void IAPPurchasingManager::OnInitialized() { _initialized = _canSell = true; }

void IAPPurchasingManager::OnInitializeFailed(InitializationFailureReason reason) {
    // Initialized() reports true even after a failure, while _canSell stays false, so that
    // InitiatePurchase and FinishPurchases return early.
    _initialized = true;
    Log::Error("IAPPurchasingManager Initialization Failed. Error: " + MemberName(reason));
}

StoreEntryData* IAPPurchasingManager::GetStoreEntryForIapId(const std::string& iapId) {
    for (StoreEntryData* entry : AllRecords<StoreEntryData>())
        if (entry->_useIAP && entry->_iapIdentifier == iapId)
            return entry;
    Log::Error("No store entry found for product id  " + iapId);
    return nullptr;
}

Task<std::optional<std::vector<LootData>>> IAPPurchasingManager::InitiatePurchase(const StoreEntryData* storeEntry) {
    const UserAccount& account = *_accountManager->UserAccount();
    ServiceLocator::Get<AnalyticsManager>()->TrackEvent("AttemptIAPPurchase",
                                                        AnalyticsManager::Properties{{"Username", account.UserInfo->GuildName},
                                                                                     {"UserId", account.Id},
                                                                                     {"StoreEntry", storeEntry->_guid}});
    if (!_canSell) {
        Log::Error("IAPPurchasingManager not initialized.");
        co_return std::nullopt;
    }
    if (!_purchaseInProgress.empty()) {
        MessageBoxPanel::ShowMessageBox(PURCHASE_ERROR, "A purchase is already in progress.");
        co_return std::nullopt;
    }
    if (!GetStoreEntryForIapId(storeEntry->_iapIdentifier)) {
        MessageBoxPanel::ShowMessageBox(PURCHASE_ERROR, "Product Id not found. You were not charged.");
        co_return std::nullopt;
    }
    // A payment left over for the same product is granted in place of a second charge. If it
    // belongs to another guild, the purchase is refused before the platform is asked for money.
    const auto paidFor = FindUnfinished(&StoreProduct::Id, storeEntry->_iapIdentifier);
    if (paidFor && IsOfAnotherGuild(*paidFor)) {
        MessageBoxPanel::ShowMessageBox(PURCHASE_ERROR,
                                        "Another guild has paid for this on this device and still waits for it. You "
                                        "can buy it once that guild has signed in here again.");
        co_return std::nullopt;
    }
    // Both are set before either path starts, because CompletePurchaseAsync compares its product
    // with _purchaseInProgress to tell whether the player is waiting for it.
    _purchaseLoot.reset();
    _purchaseInProgress = storeEntry->_iapIdentifier;
    if (paidFor)
        Start(CompletePurchaseAsync(*paidFor));
    else
        Purchases::Buy(_purchaseInProgress);
    // Success, failure and cancellation all end this wait by clearing the product. Without a grant
    // _purchaseLoot is still empty, so the caller gets nothing.
    while (!_purchaseInProgress.empty())
        co_await NextFrame();
    co_return std::exchange(_purchaseLoot, {});
}

/// It stays pending until its grant has succeeded, so that the store delivers it again if anything comes between.
PurchaseProcessingResult IAPPurchasingManager::ProcessPurchase(const StoreProduct& product) {
    // Runs on as a task of its own, because the platform needs its answer at once and the server
    // takes longer.
    Start(CompletePurchaseAsync(product));
    return PurchaseProcessingResult::Pending;
}

// With guild A recorded as payer and B signed in, B is turned away as long as the preferences hold
// A's link. Once that link is gone, or if no payer was recorded, the purchase goes to whoever is
// signed in.
bool IAPPurchasingManager::IsOfAnotherGuild(const StoreProduct& product) const {
    const std::string payer = Preferences::GetString(PayerKey(product));
    return !payer.empty() && payer != _accountManager->UserAccount()->Id && Preferences::Has(LoginKeys::LINKED_ACCOUNT + payer);
}

Task<> IAPPurchasingManager::FinishPurchases() {
    if (!_canSell)
        co_return;
    for (const StoreProduct& product : Purchases::Unfinished()) {
        // CompletePurchaseAsync would give up on a leftover while another grant runs, so each one
        // waits for its turn here.
        co_await Until([this] { return !_serverPurchaseInProgress; });
        co_await CompletePurchaseAsync(product);
        if (_accountManager->IsBehind() && IsUnfinished(product))
            co_return;  // without a connection he is asked only once
    }
}

Task<> IAPPurchasingManager::CompletePurchaseAsync(StoreProduct product) {
    if (IsOfAnotherGuild(product))
        co_return;
    // Noted before the first wait, so that the payer is known even if the game ends before the
    // server has answered.
    Preferences::SetString(PayerKey(product), _accountManager->UserAccount()->Id);
    const bool isPlayersOwn = product.Id == _purchaseInProgress;
    while (isPlayersOwn && _serverPurchaseInProgress)  // something left over, which he doesn't wait for
        co_await NextFrame();
    if (_serverPurchaseInProgress)
        co_return;  // this one waits for the next start, or for the player who buys it once more

    // Clearing the product without storing loot makes InitiatePurchase return nothing, so the same
    // reward isn't presented twice.
    if (isPlayersOwn && !IsUnfinished(product)) {  // it has come meanwhile, and been shown
        _purchaseInProgress.clear();
        co_return;
    }

    std::optional<std::vector<LootData>> loot;
    if (StoreEntryData* entry = GetStoreEntryForIapId(product.Id)) {
        try {
            loot = co_await Grant(entry, product);
        } catch (const GrantedToAnother&) {
            Finish(product);
            // _purchaseInProgress stays set, so InitiatePurchase goes on waiting, now for the
            // outcome of this new purchase.
            if (isPlayersOwn)
                Purchases::Buy(product.Id);  // he hasn't bought one yet
            co_return;
        }
        // Nobody waits for the loot of a leftover, so its reward is shown here. The player's own
        // goes back through _purchaseLoot instead.
        if (loot && !loot->empty() && !isPlayersOwn)
            _gameStateManager->GetState<RewardState>()->EnterState(entry, *loot);
    } else {
        // Finish isn't called on this branch, so the purchase stays pending with the platform.
        Log::Error("Store Entry not found for purchased product. This means user was charged but nothing rewarded! " +
                   product.Id);
        MessageBoxPanel::ShowMessageBox(PURCHASE_ERROR, "Sorry! Something went wrong rewarding your items. Let us know so we can "
                                                        "fix it. Please email customer support at: \n\n" +
                                                            Settings::Get("supportContact"));
    }
    if (isPlayersOwn) {
        // Clearing the product ends the wait in InitiatePurchase, so the loot has to be in place
        // by then.
        _purchaseLoot = std::move(loot);
        _purchaseInProgress.clear();
    }
}

Task<std::optional<std::vector<LootData>>> IAPPurchasingManager::Grant(StoreEntryData* storeEntry, StoreProduct product) {
    // Covers the whole request and ends with this coroutine, also when GrantedToAnother is thrown,
    // so that the next grant can begin.
    FlagGuard granting(_serverPurchaseInProgress);
    auto loot = co_await _accountManager->PurchaseStoreEntry(storeEntry, product.Receipt, product.TransactionId);
    // Only loot that isn't empty finishes the product. Otherwise it stays pending, and
    // FinishPurchases or a new attempt by the player can try it again.
    if (loot && !loot->empty()) {
        Finish(product);
        TrackPurchase(product);
    } else {
        Log::Error("No loot was returned for purchase!");
    }
    co_return loot;
}

// Runs after a successful grant, so attempts and failures aren't reported as sales. The first
// event carries the price as PriceOf formats it, the second the product's own price and currency
// code.
void IAPPurchasingManager::TrackPurchase(const StoreProduct& product) const {
    const UserAccount& account = *_accountManager->UserAccount();
    ServiceLocator::Get<AnalyticsManager>()->TrackEvent(
        "PurchaseIAP", AnalyticsManager::Properties{{"Username", account.UserInfo->GuildName},
                                                    {"UserId", account.Id},
                                                    {"ProductId", product.Id},
                                                    {"Cost", QLVPurchaseButton::PriceOf(product)}});
    Analytics::Second.TrackEvent(Analytics::PURCHASE,
                                 AnalyticsService::Parameters{{"Environment", MemberName(NetworkSettings::Environment())},
                                                              {Analytics::PRICE, product.LocalizedPrice},
                                                              {Analytics::CURRENCY, product.IsoCurrencyCode},
                                                              {Analytics::ITEM_ID, product.Id},
                                                              {Analytics::TRANSACTION_ID, product.TransactionId}});
    ServiceLocator::Get<LPSKManager>()->OnPurchase(product);
    SignIn::Facebook::LogPurchase(product.LocalizedPrice, product.IsoCurrencyCode);
}

void IAPPurchasingManager::OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) {
    if (reason != PurchaseFailureReason::UserCancelled) {
        const Purchases::FailureDescription& failure = Purchases::LastFailure();
        Log::Error("IAP purchase returned error: {0} Description: {1} ErrorCode: {2} TransactionId: \"{3}\" ProductID: \"{4}\" "
                   "Enabled: {5}",
                   MemberName(reason), failure.Message, failure.StoreErrorCode, product.TransactionId, product.Id,
                   product.Enabled);
        MessageBoxPanel::ShowMessageBox(PURCHASE_ERROR, "The purchase failed with the following issue: " + MemberName(reason));
    }
    // Needed after a cancellation too: otherwise InitiatePurchase would never return, and later
    // attempts would be refused as already in progress.
    _purchaseInProgress.clear();
}
