/*
 * Keeps everything a purchase needs in the row, so the buttons work on whatever Init stored last.
 */
#pragma once
#include "item_sources/DeepLinkItem.h"
#include "model/costs/CostData.h"
#include "model/store/RotatingStoreData.h"

class QLVPurchaseButton;
struct Character;
struct RotatingStoreItem;

/// An item on the shelves of a rotating store, which can be bought from the row.
class ItemShopDeepLinkItem : public DeepLinkItem {
    OBJECT(ItemShopDeepLinkItem, DeepLinkItem)
public:
    void Init(const Character* character, RotatingStoreType storeType, Shared<RotatingStoreItem> storeItem, std::string eventId);
    int SortOrder() const override { return 1; }

protected:
    void OnCreated() override;
    void OnGoButton() override;

private:
    void OnBuyButton();

    Ref<QLVPurchaseButton> _buyButton;
    Ref<Object> _purchasedObject;
    Ref<Text> _storeName;

    RotatingStoreType _storeType = RotatingStoreType::ItemShop;
    Shared<RotatingStoreItem> _storeItem;
    // Empty for the standing shops and set for an event's store; together with the store type it
    // finds the store's data.
    std::string _eventId;
    CostData _cost;
};
