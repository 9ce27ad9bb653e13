#include "engine/base/MemberName.h"
#include "engine/device/Device.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/loot/CraftItemData.h"
#include "model/net/StoreRequests.h"
#include "model/store/StoreUtility.h"
#include "net/HttpManager.h"

Task<HttpResponse<PurchaseStoreEntryResponse>> HttpManager::PurchaseStoreEntry(StoreEntryData* storeEntry, std::string iapReceipt,
                                                                               std::string transactionId) {
    PurchaseStoreEntryRequest request;
    request.StoreEntry = storeEntry;
    request.IAPReceipt = std::move(iapReceipt);
    request.TransactionId = std::move(transactionId);
    request.Store = Device::Platform() == Device::PlatformKind::Android ? IAPStore::GooglePlay : IAPStore::AppStore;
    Properties properties{{"StoreEntry", storeEntry->_guid}, {"StoreEntryName", storeEntry->_title}};
    if (const CurrencyData* currency = storeEntry->_cost._currency) {
        properties["Currency"] = currency->_guid;
        properties["CurrencyAmount"] = NumberText(storeEntry->_cost._amount);
    }
    return Ask(PURCHASE_STORE_ENTRY, std::move(request), std::move(properties), {storeEntry->_guid});
}

Task<HttpResponse<StoreRefreshResponse>> HttpManager::RefreshRotatingStore(bool playerRefresh, RotatingStoreType storeType,
                                                                           std::string eventId) {
    StoreRefreshRequest request;
    request.StoreType = storeType;
    request.PlayerRefresh = playerRefresh;
    request.EventId = std::move(eventId);
    return Ask(ToldIf(playerRefresh, REFRESH_ROTATING_STORE), std::move(request), {{"RotatingStoreType", MemberName(storeType)}});
}

static const LootData& ItemOnShelf(const StoreInventory* inventory, int itemIndex) {
    if (inventory)
        for (auto& item : inventory->StoreItems)
            if (item && item->ItemIndex == itemIndex)
                return item->Item;
    throw std::invalid_argument("the store has no such item");
}

static HttpManager::Properties DescribePurchase(RotatingStoreType storeType, const LootData& item, const CostData& cost) {
    StaticData* record = item._data.Data();
    auto* paidWith = dynamic_cast<const StaticData*>(cost.Data());
    HttpManager::Properties properties{{"RotatingStoreType", MemberName(storeType)},
                                       {"Item", record ? record->_guid : ""},
                                       {"LootType", MemberName(item._lootType)},
                                       {"CostCurrency", paidWith ? paidWith->_guid : ""},
                                       {"CostAmount", NumberText(cost._amount)}};
    if (auto* equipment = dynamic_cast<const EquipmentData*>(record); equipment && item._lootType == LootType::Equipment) {
        properties["ItemTier"] = NumberText(equipment->_equipmentTier);
        properties["EquipmentSlot"] = MemberName(equipment->_equipmentSlotType);
    } else if (auto* material = dynamic_cast<const CraftItemData*>(record); material && item._lootType == LootType::CraftItem) {
        properties["ItemTier"] = NumberText(material->_rarityTier);
        properties["CraftItemCategory"] = MemberName(material->_category);
    }
    return properties;
}

Task<HttpResponse<PurchaseRotatingStoreItemResponse>> HttpManager::PurchaseRotatingStoreItem(RotatingStoreType storeType,
                                                                                             int itemIndex, std::string eventId) {
    const RotatingStoreData* store = StoreUtility::GetStoreData(storeType, eventId);
    const LootData& item =
        ItemOnShelf(store ? StoreUtility::GetStoreInventory(CurrentAccount(), *store, eventId) : nullptr, itemIndex);
    CostData cost = StoreUtility::GetCostForStoreItem(CurrentAccount(), *store, itemIndex, eventId);
    PurchaseRotatingStoreItemRequest request;
    request.StoreType = storeType;
    request.ItemIndex = itemIndex;
    request.EventId = std::move(eventId);
    return Ask(PURCHASE_ROTATING_STORE_ITEM, std::move(request), DescribePurchase(storeType, item, cost));
}

Task<HttpResponse<ClaimRedeemCodeResponse>> HttpManager::ClaimRedeemCode(std::string redeemCode) {
    ClaimRedeemCodeRequest request;
    request.RedeemCode = redeemCode;
    return Ask(CLAIM_REDEEM_CODE, std::move(request), {{"RedeemCode", redeemCode}});
}

Task<HttpResponse<UserAccount>> HttpManager::AddCurrency(CurrencyData* currency, int amount) {
    AddCurrencyRequest request;
    request.Currency = currency;
    request.Amount = amount;
    return Ask(ADD_CURRENCY, std::move(request), {{"CurrencyId", currency->_guid}, {"CurrencyAmount", NumberText(amount)}});
}

Task<HttpResponse<UserAccount>> HttpManager::AddEnergy(EnergyData* energy, bool freeClaim) {
    AddEnergyRequest request;
    request.Energy = energy;
    request.FreeClaim = freeClaim;
    return Ask(ADD_ENERGY, std::move(request), {{"EnergyId", energy->_guid}, {"IsFreeClaim", NumberText(freeClaim)}});
}

Task<HttpResponse<DebugStorePurchaseLimitResetResponse>> HttpManager::ResetStorePurchaseLimits() {
    return Ask(RESET_STORE_PURCHASE_LIMITS, DebugStorePurchaseLimitResetRequest());
}
