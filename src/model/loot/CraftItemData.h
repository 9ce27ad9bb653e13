#pragma once
#include "model/characters/ClassTypes.h"
#include "model/data/StaticData.h"
#include "model/loot/CraftItemTypes.h"
#include "model/loot/IItemData.h"

/// A material from which gear is made and powerstones are fused.
struct CraftItemData : StaticData, ItemData<CraftItemData> {
    RECORD(CraftItemData, StaticData)
    std::string _name;
    AssetReference _iconAsset;
    int _rarityTier = 0;  // half the tier of gear that its colour stands for
    CraftItemCategory _category = CraftItemCategory::Common;
    CraftItemFamily _itemFamily = CraftItemFamily::HeavyMaterial;
    CharacterBaseClass _characterBaseClass = CharacterBaseClass::None;  // nothing reads it
    int _softCurrencyValue = 0;                                         // 0: no store offers it
    std::vector<CharacterClassDataReference> _classRestrictions;
    bool _hideInInventory = false;  // and no store offers it
    bool _hideInRewards = false;
    bool _hideIconInCostDisplay = false;
    std::string _overrideDisplayCost;

    void SetPrice(int price) { _softCurrencyValue = price; }
};
