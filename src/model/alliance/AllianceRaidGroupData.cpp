/*
 * Lists the fields of a raid group and gathers its background for preloading; the difficulties'
 * own pictures are left to AllianceRaidData.
 */
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(AllianceRaidGroupData, _name, _description, _backgroundAsset, _raidDifficulties)

void AllianceRaidGroupData::PopulateSpriteAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_backgroundAsset, set);
}

std::string_view AllianceRaidGroupData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_HOME;
}
