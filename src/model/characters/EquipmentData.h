/*
 * Describes one piece of gear as static data: where it goes, who may wear it, what it adds to
 * stats and how it is obtained. Records can be loaded through the field list or filled in by code
 * with the setters, and the preloading overrides supply the icon.
 */
#pragma once
#include "model/characters/ClassTypes.h"
#include "model/characters/EquipmentSlotType.h"
#include "model/costs/CostData.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/loot/CraftRecipe.h"
#include "model/stats/StatModifier.h"

/// A piece of gear.
struct EquipmentData : StaticData, ISpritePreloadable {
    RECORD(EquipmentData, StaticData)
    EquipmentSlotType _equipmentSlotType = EquipmentSlotType::Head;
    bool _isGeneric = false;  // stands for the class's own piece of this slot and tier
    ClassCategoryType _genericCategoryType = ClassCategoryType::PhysicalRanged;
    AssetReference _iconAsset;
    std::vector<StatModifier> _statModifiers;
    int _equipmentTier = 0;
    std::vector<ClassDataReference> _classRestrictions;  // empty: any class
    int _minCharacterLevel = 0;
    CraftRecipe _craftRecipe;
    CostData _gearCurrencyCost;  // instead of crafting; an amount of 0 is no price
    BattleDataReference _unlockCraftingBattle;
    int _softCurrencyValue = 0;

    // Sets only what it is given. Icon, price, level requirement and the generic flag need their
    // own assignments.
    void SetAll(EquipmentSlotType slotType, int equipmentTier, std::vector<StatModifier> statModifiers,
                const std::vector<ClassData*>& classRestrictions, CraftRecipe craftRecipe);
    // Passing an empty list opens the piece to any class.
    void SetClassRestrictions(const std::vector<ClassData*>& classRestrictions);
    void SetIcon(AssetReference icon) { _iconAsset = std::move(icon); }
    // This is the soft currency value, separate from _gearCurrencyCost.
    void SetPrice(int price) { _softCurrencyValue = price; }
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
