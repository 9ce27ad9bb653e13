/*
 * Declares skins as static records that are also items and can be preloaded, and a list of
 * references to them. Price, refund and display switches all sit in the record.
 */
#pragma once
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"
#include "model/loot/IItemData.h"

// Starts at 1, so 0 is none of the named rarities.
ENUM(SkinRarity, Common = 1, Uncommon, Rare, Epic, Legendary)

/// Another look of a character.
struct SkinData : StaticData, ItemData<SkinData>, IPreloadable {
    RECORD(SkinData, StaticData)
    std::string _name;
    AssetReference _iconAsset;
    AssetReference _skinAsset;
    // Is 0 until it is set, which matches no enumerator.
    SkinRarity _rarity{};
    CostData _cost;
    bool _notPurchaseableForSkinCurrency = false;
    bool _unlockedByDefault = false;
    CostData _duplicateRefund;  // what a second one is turned into
    bool _hideInInventory = false;
    bool _hideInRewards = false;
    bool _hideIconInCostDisplay = false;
    std::string _overrideDisplayCost;

    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};

struct SkinDataList {
    RECORD(SkinDataList)
    std::vector<SkinDataReference> list;
};
