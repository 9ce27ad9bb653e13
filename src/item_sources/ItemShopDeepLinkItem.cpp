/*
 * Shows one offer of a rotating store and lets the player go to that store or buy on the spot.
 * Init looks up the store, the lock and the price, and keeps the offer, store type, event id and
 * price, because the buttons act on them later. Buying goes through a price check and a
 * confirmation before the purchase starts.
 */
#include "item_sources/ItemShopDeepLinkItem.h"
#include "account/PlayerAccount.h"
#include "characters/roster/Affording.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/store/StoreItemQuery.h"
#include "model/store/StoreUtility.h"
#include "store/shop/StoreItems.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"

FIELDS(ItemShopDeepLinkItem, _buyButton, _purchasedObject, _storeName)

void ItemShopDeepLinkItem::OnCreated() {
    DeepLinkItem::OnCreated();
    _buyButton->OnClick.AddListener(this, &ItemShopDeepLinkItem::OnBuyButton);
}

void ItemShopDeepLinkItem::Init(const Character* character, RotatingStoreType storeType, Shared<RotatingStoreItem> storeItem,
                                std::string eventId) {
    _storeType = storeType;
    _storeItem = std::move(storeItem);
    _eventId = std::move(eventId);
    const auto* accountManager = ServiceLocator::Get<AccountManager>();
    const RotatingStoreData& store = *StoreUtility::GetStoreData(storeType, _eventId);
    const int index = _storeItem->ItemIndex;
    const FeatureUnlockData* lock = StoreUtility::GetStoreItemQuery(PlayerAccount(), store, index, _eventId)._featureLock;
    _cost = StoreUtility::GetCostForStoreItem(PlayerAccount(), store, index, _eventId);
    // Gear needs a character it is meant for before the player can go to the store; other loot
    // does without.
    _goButton->SetInteractable(accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_itemShop) &&
                               (character || _storeItem->Item._lootType != LootType::Equipment));
    _storeName->SetText(store._storeLabel);
    _purchasedObject->SetActive(_storeItem->Purchased);
    _buyButton->SetCost(_cost);
    // A null lock means that nothing has to be unlocked for this offer.
    _buyButton->SetActive(!_storeItem->Purchased && (!lock || accountManager->IsFeatureUnlocked(lock)));
}

void ItemShopDeepLinkItem::OnGoButton() { Screens::StoreTab(StoreUtility::GetStoreData(_storeType, _eventId)); }

void ItemShopDeepLinkItem::OnBuyButton() {
    // Both panels close before the price is tested, so they are gone even if the player can't pay.
    Screens::ManageCharacters.Close(true);
    Screens::ItemSources.Close(true);
    if (!AffordsOrOffers(_cost))
        return;
    // The row may be gone by the time the player has made up his mind.
    auto buy = [button = _buyButton, type = _storeType, item = _storeItem, price = _cost, eventId = _eventId] {
        // The lambda holds copies and not this, so the purchase goes on without the row; only the
        // button needs a test.
        if (button)
            button->SetInteractable(false);
        Start(StoreItems::Buy(type, item, price, eventId));
    };
    ConfirmGemSpendPanel::Show(_cost, buy);
}
