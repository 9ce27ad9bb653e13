/*
 * Names the fields of bundle groups and of the tabs that hold them, and offers a tab's icon for
 * preloading from the store's sprite sheet.
 */
#include "model/store/StoreCatalogData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(StoreEntryGroup, _storeEntries)
FIELDS(StoreCatalogData, _storeEntryGroups, _displayCurrencies, _displayName, _descriptionText, _backgroundColor, _sortOrder,
       _iconAsset)
IN_JSON(StoreCatalogData, _backgroundColor)

void StoreCatalogData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

std::string_view StoreCatalogData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_STORE;
}
