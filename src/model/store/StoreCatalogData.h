/*
 * Describes a shop tab as static data. Its label, text, colour and position are read through
 * IStoreData, the interface that RotatingStoreData implements too, so both kinds of tab can be
 * shown alike.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"
#include "model/store/IStoreData.h"

/// Bundles of which the first available one is shown.
struct StoreEntryGroup {
    RECORD(StoreEntryGroup)
    std::vector<StoreEntryDataReference> _storeEntries;
};

/// A tab of bundles.
struct StoreCatalogData : StaticData, IStoreData, ISpritePreloadable {
    RECORD(StoreCatalogData, StaticData)
    std::vector<StoreEntryGroup> _storeEntryGroups;
    std::vector<CurrencyDataReference> _displayCurrencies;
    std::string _displayName;
    std::string _descriptionText;
    Color _backgroundColor{0, 0, 0, 0};
    int _sortOrder = 0;
    AssetReference _iconAsset;

    // The getters that return references point into this record, so they hold only while it lives.
    const std::string& DisplayName() const override { return _displayName; }
    const std::string& DescriptionText() const override { return _descriptionText; }
    const Color& BackgroundColor() const override { return _backgroundColor; }
    int SortOrder() const override { return _sortOrder; }
    // Adds the tab's icon only, not the pictures of its bundles.
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
