#include "model/globals/FeatureUnlockData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(FeatureUnlockData, _iconAsset, _name, _unlockText, _displayUnlockFeature)
NOT_IN_JSON(FeatureUnlockData, _unlockText, _displayUnlockFeature)
FIELDS(FeatureUnlockGlobalsData, _dungeons, _weaponQuests, _dailyDungeon, _cloneTower, _expeditions, _crafting, _mods,
       _manageCharactersPanel, _storePacks, _combatAutoPlay, _itemShop, _hardMode, _modCampaign, _achievements, _challenges,
       _trainingXP, _events, _alliances, _energyRefresh, _formations, _news, _inventory, _pvpArena)

void FeatureUnlockData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

std::string_view FeatureUnlockData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_CRAFTING;
}
