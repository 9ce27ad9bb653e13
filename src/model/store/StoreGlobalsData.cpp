/*
 * Names the fields of the record that holds the game's shops, and passes sprite preloading on to
 * each rotating store in it.
 */
#include "model/store/StoreGlobalsData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(StoreGlobalsData, _rotatingItemShop, _rotatingAllianceShop, _recruitTavern, _rotatingExtraShardShop, _rotatingPvPArenaShop,
       _currenciesStoreTabs, _specialsStoreTabs, _gachaStoreTabs, _characterShardSoftCurrencyValue,
       _characterShardsExtraShardsCurrencyValue, _firstPurchaseEventEntryList)

void StoreGlobalsData::PopulateSpriteAssets(AssetSet& set) const {
    // Goes through pointers, so no store is copied. A rotating store added to the record must be
    // listed here too, or its icon is left out.
    for (auto* store :
         {&_rotatingItemShop, &_rotatingAllianceShop, &_rotatingExtraShardShop, &_rotatingPvPArenaShop, &_recruitTavern})
        store->PopulateSpriteAssets(set);
}

std::string_view StoreGlobalsData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_STORE;
}
