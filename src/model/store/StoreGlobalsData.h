/*
 * Gathers the shops in one record. Rotating stores are embedded by value and live as long as it
 * does, while tabs and bundles are references to records of their own.
 */
#pragma once
#include "model/data/StaticData.h"
#include "model/store/RotatingStoreData.h"

/// Every shop of the game. There is one.
struct StoreGlobalsData : StaticData, ISpritePreloadable {
    RECORD(StoreGlobalsData, StaticData)
    RotatingStoreData _rotatingItemShop;
    RotatingStoreData _rotatingAllianceShop;
    RotatingStoreData _recruitTavern;
    RotatingStoreData _rotatingExtraShardShop;
    RotatingStoreData _rotatingPvPArenaShop;
    std::vector<StoreCatalogDataReference> _currenciesStoreTabs;
    std::vector<StoreCatalogDataReference> _specialsStoreTabs;
    std::vector<StoreCatalogDataReference> _gachaStoreTabs;
    int _characterShardSoftCurrencyValue = 0;
    int _characterShardsExtraShardsCurrencyValue = 0;
    std::vector<StoreEntryDataReference> _firstPurchaseEventEntryList;

    // Covers the five embedded stores; the icons of the referenced tabs are not added here.
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
