#pragma once
#include "model/costs/CostData.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/loot/CraftRecipe.h"
#include "model/stats/StatModifier.h"

/// A stone fits a slot of its own shape.
ENUM(ModShape, Triangle, Square, Pentagon, Star, Circle, Diamond)

/// A kind of powerstone.
struct ModData : StaticData, ISpritePreloadable {
    RECORD(ModData, StaticData)
    AssetReference _iconAsset;
    std::string _rarityTag;
    ModShape _modShape = ModShape::Triangle;
    StatType _primaryStat = StatType::HitPoints;
    int _tier = 0;
    CraftRecipe _fusionRecipe;
    int _fusionModsRequired = 0;
    StatTypeStatModifierWeightedListDictionary _primaryStatModifiers;  // a stone knows the index of its roll
    std::vector<CostCollection> _enhanceStatIndexCosts;                // first the primary stat, then the substats
    int _softCurrencyValue = 0;
    int _sellSoftCurrencyValue = 0;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
