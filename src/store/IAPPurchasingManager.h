#pragma once
#include "engine/base/Task.h"
#include "engine/device/Purchases.h"
#include "model/loot/LootData.h"

class AccountManager;
class GameStateManager;
struct StoreEntryData;

/// The one place where real money is spent. Whatever the platform's store delivers, now or what was left over from the last time,
/// is granted by the game server, and only then finished with the platform. It waits for the guild that has paid, as long as that
/// can come back.
class IAPPurchasingManager : public StoreListener {
public:
    /// Once, after signing in.
    void Initialize();
    /// The platform's store has answered, be it that it can't sell.
    bool Initialized() const { return _initialized; }

    /// Buys one bundle for the player, or brings him the one that he has paid for already. Nothing if he didn't get it.
    Task<std::optional<std::vector<LootData>>> InitiatePurchase(const StoreEntryData* storeEntry);
    /// Before the player leaves. What the server doesn't grant now stays where it is.
    Task<> FinishPurchases();
    /// Of several with one product the first counts.
    static StoreEntryData* GetStoreEntryForIapId(const std::string& iapId);

    void OnInitialized() override;
    void OnInitializeFailed(InitializationFailureReason reason) override;
    PurchaseProcessingResult ProcessPurchase(const StoreProduct& product) override;
    void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) override;

private:
    Task<> CompletePurchaseAsync(StoreProduct product);
    bool IsOfAnotherGuild(const StoreProduct& product) const;
    /// And finishes it with the platform. Throws GrantedToAnother.
    Task<std::optional<std::vector<LootData>>> Grant(StoreEntryData* storeEntry, StoreProduct product);
    void TrackPurchase(const StoreProduct& product) const;

    AccountManager* _accountManager = nullptr;
    GameStateManager* _gameStateManager = nullptr;
    bool _initialized = false, _canSell = false;
    std::string _purchaseInProgress;  // the product that the player is buying
    bool _serverPurchaseInProgress = false;
    std::optional<std::vector<LootData>> _purchaseLoot;  // of his own purchase
};
