#include "item_sources/ItemShopDeepLinkItem.h"
#include "account/PlayerAccount.h"
#include "characters/roster/Affording.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/store/StoreItemQuery.h"
#include "model/store/StoreUtility.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"

FIELDS(ItemShopDeepLinkItem, _buyButton, _purchasedObject, _storeName)

void ItemShopDeepLinkItem::OnCreated() {
    DeepLinkItem::OnCreated();
    _buyButton->OnClick.AddListener(this, &ItemShopDeepLinkItem::OnBuyButton);
}

/// The item as the shelf holds it now, unless another has taken its place.
static const RotatingStoreItem* OnShelf(const StoreInventory* inventory, const RotatingStoreItem& item) {
    if (inventory)
        for (const Shared<RotatingStoreItem>& held : inventory->StoreItems)
            if (held->ItemIndex == item.ItemIndex && held->Item._lootType == item.Item._lootType &&
                held->Item._data._guid == item.Item._data._guid)
                return held.get();
    return nullptr;
}

void ItemShopDeepLinkItem::Init(const Character* character, RotatingStoreType storeType, const RotatingStoreItem& storeItem,
                                std::string eventId) {
    _storeType = storeType;
    _itemIndex = storeItem.ItemIndex;
    _eventId = std::move(eventId);
    const auto* accountManager = ServiceLocator::Get<AccountManager>();
    const RotatingStoreData& store = *StoreUtility::GetStoreData(storeType, _eventId);
    _goButton->SetInteractable(accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_itemShop) &&
                               (character || storeItem.Item._lootType != LootType::Equipment));
    _storeName->SetText(store._storeLabel);

    const RotatingStoreItem* current = OnShelf(StoreUtility::GetStoreInventory(PlayerAccount(), store, _eventId), storeItem);
    _purchasedObject->SetActive(current && current->Purchased);
    if (!current)
        return _buyButton->SetActive(false);
    const FeatureUnlockData* lock = StoreUtility::GetStoreItemQuery(PlayerAccount(), store, _itemIndex, _eventId)._featureLock;
    _cost = StoreUtility::GetCostForStoreItem(PlayerAccount(), store, _itemIndex, _eventId);
    _buyButton->SetCost(_cost);
    _buyButton->SetActive(!current->Purchased && (!lock || accountManager->IsFeatureUnlocked(lock)));
}

void ItemShopDeepLinkItem::OnGoButton() {
    CloseAllOpenPanels();
    Screens::StoreTab(StoreUtility::GetStoreData(_storeType, _eventId));
}

void ItemShopDeepLinkItem::OnBuyButton() {
    Screens::ManageCharacters.Close(true);
    Screens::ItemSources.Close(true);
    if (!AffordsOrOffers(_cost))
        return;
    // The row may be gone by the time the player has made up his mind.
    ConfirmGemSpendPanel::Show(_cost, [button = _buyButton, type = _storeType, index = _itemIndex, eventId = _eventId] {
        Start(Purchase(button, type, index, eventId));
    });
}

Task<> ItemShopDeepLinkItem::Purchase(Ref<QLVPurchaseButton> button, RotatingStoreType storeType, int itemIndex,
                                      std::string eventId) {
    if (button)
        button->SetInteractable(false);
    auto loot = co_await ServiceLocator::Get<AccountManager>()->PurchaseRotatingStoreItem(storeType, itemIndex, eventId);
    if (loot)
        ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(*loot, {}, {}, true);
}
