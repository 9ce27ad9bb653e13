#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"
#include "model/loot/CraftItemTypes.h"
#include "model/units/BestiaryTypes.h"

/// Icons, colours and texts that many screens share. There is one.
struct GlobalsAssetsData : StaticData, ISpritePreloadable {
    RECORD(GlobalsAssetsData, StaticData)
    AssetReference _trainingXPIconAsset;
    AssetReference _allianceXPIconAsset;
    AssetReference _defaultProfileIcon;
    AssetReference _categoryIconRangedPhysicalAsset;
    AssetReference _categoryIconRangedMagicalAsset;
    AssetReference _categoryIconHeavyMeleeAsset;
    AssetReference _categoryIconMediumMeleeAsset;
    AssetReference _categoryIconLightMeleeAsset;
    AssetReference _categoryIconSupportAsset;
    AssetReference _colorIconRangedPhysicalAsset;
    AssetReference _colorIconRangedMagicalAsset;
    AssetReference _colorIconHeavyMeleeAsset;
    AssetReference _colorIconMediumMeleeAsset;
    AssetReference _colorIconLightMeleeAsset;
    AssetReference _colorIconSupportAsset;
    Color _physicalDamageTypeColor{0, 0, 0, 0};
    Color _magicalDamageTypeColor{0, 0, 0, 0};
    CraftItemCategoryStringDictionary _craftItemRarityDescriptions;
    CraftItemFamilyStringDictionary _craftItemDescriptions;
    std::string _accountXPDescription;
    std::string _allianceXPDescription;
    std::string _characterXPDescription;
    std::string _characterShardsGenericDescription;
    TavernBookBestiaryTypeStringDictionary _tavernBookBestiaryTypes;
    std::string _rateUsHeaderText;
    std::string _rateUsBodyText;
    std::vector<BattleDataReference> _rateUsAfterCombat;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
