/*
 * Registers the fields of skins and of skin lists, and names what a skin preloads. Only the skin
 * asset is added here, not the icon.
 */
#include "model/characters/SkinData.h"

FIELDS(SkinData, _name, _iconAsset, _skinAsset, _rarity, _cost, _notPurchaseableForSkinCurrency, _unlockedByDefault,
       _duplicateRefund, _hideInInventory, _hideInRewards, _hideIconInCostDisplay, _overrideDisplayCost)
FIELDS(SkinDataList, list)

std::string_view SkinData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_SKINS;
}

void SkinData::PopulateAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_skinAsset, set); }
