/*
 * Lists the fields of a world and of the world list, and hands the background and the card image
 * to the preloader.
 */
#include "model/campaign/WorldData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(WorldData, _name, _description, _backgroundAsset, _campaignCardAsset, _battles, _dungeonMusic, _raidMusic, _dungeonScene,
       _allowTilesetForDailyDungeon)
NOT_IN_JSON(WorldData, _allowTilesetForDailyDungeon)
FIELDS(WorldDataList, list)

void WorldData::PopulateSpriteAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_backgroundAsset, set);
    PreloadableUtility::PopulateAsset(_campaignCardAsset, set);
}

// Compares addresses, so the reference must be this world's own member. Everything but the card,
// even a copy of it, gets the backgrounds sheet.
std::string_view WorldData::GetPreferedSpriteSheet(const AssetReference& assetReference) const {
    return &assetReference == &_campaignCardAsset ? PreloadableUtility::KEY_SPRITE_SHEET_HOME
                                                  : PreloadableUtility::KEY_SPRITE_SHEET_BACKGROUNDS;
}
