/*
 * Declares currencies as static records that are also items, with their texts, their icon and the
 * switches for how they are shown, and a list of references to them.
 */
#pragma once
#include "model/data/StaticData.h"
#include "model/loot/IItemData.h"

/// Where the get-more action of a currency leads.
ENUM(NotEnoughCurrencyRoute, Default, GemStore, GoldStore, ItemShop, SkinShop, Events, Recruit)

struct CurrencyData : StaticData, ItemData<CurrencyData> {
    RECORD(CurrencyData, StaticData)
    bool _hideInInventory = false;
    bool _hideInRewards = false;
    bool _hideIconInCostDisplay = false;
    bool _showInInventoryIfOwnZero = false;
    bool _usePremiumItemFrame = false;
    bool _autoConsumeAfterRewards = false;
    std::string _overrideDisplayCost;
    // Default unless set in the record's data; being marked as not in JSON, it isn't to be
    // expected there.
    NotEnoughCurrencyRoute _how2GetMoreCurrencyRoute = NotEnoughCurrencyRoute::Default;
    AssetReference _iconAsset;
    std::string _name;
    std::string _description;
    int _softCurrencyConversion = 0;  // what one is worth in soft currency
    bool _dontAllowSelling = false;
};

struct CurrencyDataList {
    RECORD(CurrencyDataList)
    std::vector<CurrencyDataReference> list;
};
