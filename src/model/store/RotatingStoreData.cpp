/*
 * Names the fields of a rotating store for FIELDS, in the order of their declaration, and offers
 * its icon for preloading.
 */
#include "model/store/RotatingStoreData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(RotatingStoreData, _storeType, _rotatingStoreRefreshRate, _rotatingStoreInventoryRefreshRate, _globalSharedInventory,
       _storeLabel, _storeDescription, _backgroundColor, _sortOrder, _stores, _rotatingStoreRefreshCosts, _noStoreRefreshAllowed,
       _displayCurrencies, _iconAsset)

void RotatingStoreData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

// The asset passed in makes no difference, as the store has just one icon.
std::string_view RotatingStoreData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_STORE;
}
