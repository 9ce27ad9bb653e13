/*
 * Registers the fields of a challenge and offers its background as the one sprite to preload, from
 * the home sheet.
 */
#include "model/modes/ChallengeData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ChallengeData, _name, _description, _backgroundAsset, _battles, _disallowFarm, _uiStyle, _scheduledDays)

void ChallengeData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_backgroundAsset, set); }

std::string_view ChallengeData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_HOME;
}
