/*
 * Buys from the stores, redeems codes and adds currency or energy. The replies go through Finish
 * or FinishWithLoot, and the amounts returned are read from the account after that. Trades in a
 * rotating store hold _isTrading meanwhile, which makes FetchAccount wait until they are over.
 */
#include "account/ServerAction.h"
#include "engine/base/FlagGuard.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/net/StoreRequests.h"
#include "net/HttpManager.h"

Task<std::optional<std::vector<LootData>>> AccountManager::PurchaseStoreEntry(StoreEntryData* storeEntry, std::string iapReceipt,
                                                                              std::string transactionId) {
    auto reply = co_await _networkManager->PurchaseStoreEntry(storeEntry, iapReceipt, transactionId);
    // This counts only for a purchase with a transaction id. The reply is still finished, but
    // silently, and then the exception tells the caller what an empty result couldn't: that the
    // purchase went to another account. Callers who pass a transaction id must be ready to catch
    // it.
    const bool isAnothers = !transactionId.empty() && reply.ResponseCode == GRANTED_TO_ANOTHER;
    auto loot = FinishWithLoot(reply, isAnothers ? SILENT : Complaint{"Purchase Error"});
    if (isAnothers)
        throw GrantedToAnother();
    co_return loot;
}

Task<bool> AccountManager::RefreshRotatingStore(bool playerRefresh, RotatingStoreType storeType, std::string eventId) {
    // Empty for the shop's own refreshes, so they don't hold up a fetch of the account. When the
    // player asks, the flag stays set until the reply has been dealt with.
    std::optional<FlagGuard> trading;
    if (playerRefresh)
        trading.emplace(_isTrading);
    const Complaint unasked{.Title = nullptr};  // the shop asks again and again by itself
    co_return Finish(co_await _networkManager->RefreshRotatingStore(playerRefresh, storeType, eventId),
                     playerRefresh ? Complaint{"Error"} : unasked);
}

Task<std::optional<std::vector<LootData>>> AccountManager::PurchaseRotatingStoreItem(RotatingStoreType storeType, int itemIndex,
                                                                                     std::string eventId) {
    const FlagGuard trading(_isTrading);
    co_return FinishWithLoot(co_await _networkManager->PurchaseRotatingStoreItem(storeType, itemIndex, eventId), {"Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimRedeemCode(std::string redeemCode) {
    co_return FinishWithLoot(co_await _networkManager->ClaimRedeemCode(redeemCode), {"Claim Error"});
}

Task<int> AccountManager::AddCurrency(CurrencyData* currency, int amount) {
    bool done = Finish(co_await _networkManager->AddCurrency(currency, amount), SILENT);
    // Read after a failure too, so the caller gets the amount held and can't tell from it whether
    // anything was added.
    int held = _userAccount->Currencies->Items.Get(currency->_guid);
    if (done)
        Log::Debug(Format("Currency updated: {0} {1}", currency->_name, held));
    co_return held;
}

Task<int> AccountManager::AddEnergy(EnergyData* energy, bool freeClaim) {
    if (!Finish(co_await _networkManager->AddEnergy(energy, freeClaim), {.Title = "Purchase Error", .Log = nullptr}))
        co_return -1;
    // Success without an entry for this energy gives 0, which differs from the -1 of a failure.
    const UserEnergy* held = _userAccount->Energies->UserEnergies.Find(energy->_guid);
    int amount = held ? held->EnergyAmount : 0;
    Log::Debug(Format("Energy updated: {0} {1}", energy->_name, amount));
    co_return amount;
}
