#include "model/globals/GlobalsAssetsData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(GlobalsAssetsData, _trainingXPIconAsset, _allianceXPIconAsset, _defaultProfileIcon, _categoryIconRangedPhysicalAsset,
       _categoryIconRangedMagicalAsset, _categoryIconHeavyMeleeAsset, _categoryIconMediumMeleeAsset, _categoryIconLightMeleeAsset,
       _categoryIconSupportAsset, _colorIconRangedPhysicalAsset, _colorIconRangedMagicalAsset, _colorIconHeavyMeleeAsset,
       _colorIconMediumMeleeAsset, _colorIconLightMeleeAsset, _colorIconSupportAsset, _physicalDamageTypeColor,
       _magicalDamageTypeColor, _craftItemRarityDescriptions, _craftItemDescriptions, _accountXPDescription,
       _allianceXPDescription, _characterXPDescription, _characterShardsGenericDescription, _tavernBookBestiaryTypes,
       _rateUsHeaderText, _rateUsBodyText, _rateUsAfterCombat)
NOT_IN_JSON(GlobalsAssetsData, _trainingXPIconAsset, _allianceXPIconAsset, _defaultProfileIcon, _categoryIconRangedPhysicalAsset,
            _categoryIconRangedMagicalAsset, _categoryIconHeavyMeleeAsset, _categoryIconMediumMeleeAsset,
            _categoryIconLightMeleeAsset, _categoryIconSupportAsset, _colorIconRangedPhysicalAsset, _colorIconRangedMagicalAsset,
            _colorIconHeavyMeleeAsset, _colorIconMediumMeleeAsset, _colorIconLightMeleeAsset, _colorIconSupportAsset,
            _physicalDamageTypeColor, _magicalDamageTypeColor, _craftItemRarityDescriptions, _craftItemDescriptions,
            _accountXPDescription, _allianceXPDescription, _characterXPDescription, _characterShardsGenericDescription,
            _tavernBookBestiaryTypes, _rateUsHeaderText, _rateUsBodyText, _rateUsAfterCombat)

void GlobalsAssetsData::PopulateSpriteAssets(AssetSet& set) const {
    for (const AssetReference* icon :
         {&_categoryIconHeavyMeleeAsset, &_categoryIconLightMeleeAsset, &_categoryIconMediumMeleeAsset,
          &_categoryIconRangedMagicalAsset, &_categoryIconRangedPhysicalAsset, &_categoryIconSupportAsset, &_trainingXPIconAsset,
          &_allianceXPIconAsset, &_defaultProfileIcon, &_colorIconRangedPhysicalAsset, &_colorIconRangedMagicalAsset,
          &_colorIconHeavyMeleeAsset, &_colorIconMediumMeleeAsset, &_colorIconLightMeleeAsset, &_colorIconSupportAsset})
        PreloadableUtility::PopulateAsset(*icon, set);
}

std::string_view GlobalsAssetsData::GetPreferedSpriteSheet(const AssetReference& assetReference) const {
    if (&assetReference == &_defaultProfileIcon)
        return PreloadableUtility::KEY_SPRITE_SHEET_PROFILE;
    if (&assetReference == &_trainingXPIconAsset || &assetReference == &_allianceXPIconAsset)
        return PreloadableUtility::KEY_SPRITE_SHEET_CRAFTING;
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
