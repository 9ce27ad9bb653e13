/*
 * Passes the buffs on offer to the preloader as children and their images as sprites, which belong
 * to the default sheet whatever the asset.
 */
#include "model/battle/BattleBuffRandomizerData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(BattleBuffRandomizerData, _battleBuffsList, _numberOfBuffChoices)

void BattleBuffRandomizerData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    for (auto& battleBuff : _battleBuffsList)
        PreloadableUtility::PopulateChild(battleBuff._buffDataReference, list);
}

void BattleBuffRandomizerData::PopulateSpriteAssets(AssetSet& set) const {
    // An entry without a buff adds no image, even if one is set.
    for (auto& battleBuff : _battleBuffsList)
        if (battleBuff._buffDataReference)
            PreloadableUtility::PopulateAsset(battleBuff._buffImageReference, set);
}

std::string_view BattleBuffRandomizerData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
