/*
 * Tells the preloader which assets a formation needs: the icon goes into the sprite set, and the
 * buffs of every level, not just the first, add their own preloadable children.
 */
#include "model/squads/FormationData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(FormationRestriction, _category, _faction)
FIELDS(FormationData, _iconAsset, _name, _description, _specialOnly, _formationRestrictions, _buffsPerLevel, _upgradeCosts)

void FormationData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    for (const BuffDataList& buffs : _buffsPerLevel)
        PreloadableUtility::PopulateChildren(buffs.list, list);
}

void FormationData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

std::string_view FormationData::GetPreferedSpriteSheet(const AssetReference&) const {
    // The asset is ignored because the icon is the one sprite a formation registers.
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
