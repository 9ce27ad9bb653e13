/*
 * Lists a title's fields and reports its frame as a sprite.
 */
#include "model/account/ProfileTitleData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ProfileTitleData, _displayText, _frameAsset, _unlockedByDefault, _textColor)

void ProfileTitleData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_frameAsset, set); }

// Titles share the profile sheet with the portraits, whichever asset is asked about.
std::string_view ProfileTitleData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_PROFILE;
}
