#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/PreloadableUtility.h"

/// Whatever can be shown as an item or as a price.
struct IItemData : ISpritePreloadable {
    virtual const AssetReference& IconAsset() const = 0;
    virtual const std::string& Name() const = 0;
    virtual const std::string& Guid() const = 0;
    /// Shown instead of an amount, if there is one.
    virtual const std::string& OverrideDisplayCost() const = 0;
    virtual bool HideIconInCostDisplay() const = 0;
    virtual bool HideInInventory() const = 0;
    virtual bool HideInRewards() const = 0;
};

/// Answers from the fields that all item records have.
template <class Record> struct ItemData : IItemData {
    const AssetReference& IconAsset() const override { return Self()._iconAsset; }
    const std::string& Name() const override { return Self()._name; }
    const std::string& Guid() const override { return Self()._guid; }
    const std::string& OverrideDisplayCost() const override { return Self()._overrideDisplayCost; }
    bool HideIconInCostDisplay() const override { return Self()._hideIconInCostDisplay; }
    bool HideInInventory() const override { return Self()._hideInInventory; }
    bool HideInRewards() const override { return Self()._hideInRewards; }
    void PopulateSpriteAssets(AssetSet& set) const override { PreloadableUtility::PopulateAsset(IconAsset(), set); }
    std::string_view GetPreferedSpriteSheet(const AssetReference&) const override {
        return PreloadableUtility::KEY_SPRITE_SHEET_CRAFTING;
    }

private:
    const Record& Self() const { return static_cast<const Record&>(*this); }
};
