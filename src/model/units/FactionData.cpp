/*
 * Lists the fields of a faction, and offers its icon, the one sprite that it has, for preloading
 * from the default sheet.
 */
#include "model/units/FactionData.h"
#include "model/data/PreloadableUtility.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(FactionData, _name, _description, _displayCode, _displayCodeColor, _iconAsset)

void FactionData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

std::string_view FactionData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
