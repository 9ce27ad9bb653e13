/*
 * Lists the serialised fields of a powerstone kind, with the rarity tag marked as not in the JSON,
 * and offers its icon for preloading. Stones share the gear's sprite sheet.
 */
#include "model/characters/ModData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ModData, _iconAsset, _rarityTag, _modShape, _primaryStat, _tier, _fusionRecipe, _fusionModsRequired, _primaryStatModifiers,
       _enhanceStatIndexCosts, _softCurrencyValue, _sellSoftCurrencyValue)
NOT_IN_JSON(ModData, _rarityTag)

void ModData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

std::string_view ModData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_EQUIPMENT;
}
