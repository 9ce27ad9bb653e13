/*
 * Lists a portrait's fields and reports its icon as a sprite.
 */
#include "model/account/ProfilePortraitData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ProfilePortraitData, _name, _iconAsset, _unlockedByDefault)

void ProfilePortraitData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

// The sheet is the same whichever asset is asked about, so the argument is ignored.
std::string_view ProfilePortraitData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_PROFILE;
}
