#pragma once
#include "model/costs/CostData.h"
#include "model/data/IPreloadable.h"
#include "model/store/IStoreData.h"

ENUM(RotatingStoreType, ItemShop, ShardShop, Event, AllianceShop, ExtraShardShop, PvPArenaShop)

/// A store whose shelves the server fills anew from time to time. Times are in seconds.
struct RotatingStoreData : IStoreData, ISpritePreloadable {
    RECORD(RotatingStoreData)
    RotatingStoreType _storeType = RotatingStoreType::ItemShop;
    int _rotatingStoreRefreshRate = 28800;
    int _rotatingStoreInventoryRefreshRate = 0;  // 0 and less: the one above
    bool _globalSharedInventory = false;         // nothing reads it
    std::string _storeLabel;
    std::string _storeDescription;
    Color _backgroundColor{0, 0, 0, 0};
    int _sortOrder = 0;
    std::vector<RotatingStoreSetDataReference> _stores;  // the last one that applies is used
    CostCollection _rotatingStoreRefreshCosts;           // of the first, second and further ones; the last one repeats
    bool _noStoreRefreshAllowed = false;                 // players can't pay for new wares
    std::vector<CurrencyDataReference> _displayCurrencies;
    AssetReference _iconAsset;

    const std::string& DisplayName() const override { return _storeLabel; }
    const std::string& DescriptionText() const override { return _storeDescription; }
    const Color& BackgroundColor() const override { return _backgroundColor; }
    int SortOrder() const override { return _sortOrder; }
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
