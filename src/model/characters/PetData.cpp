/*
 * Registers the pet record's fields and tells the preloader what a pet needs. Its unit is handed
 * on as a child, while the icon goes into the set of sprite assets.
 */
#include "model/characters/PetData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(PetData, _displayName, _profileDescription, _uniData, _icon, _homeScreenScaleMultiplier, _achievementGroup)
NOT_IN_JSON(PetData, _homeScreenScaleMultiplier)

void PetData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChild(_uniData, list);
}

void PetData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_icon, set); }

std::string_view PetData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_SKINS;
}
