#pragma once
#include "engine/canvas/Controls.h"

class ItemRewardCard;
struct CraftItemData;
struct EquipmentData;
struct ModData;

/// A material of a recipe: how much the player has, and how much it takes.
class CraftItemIcon : public Component {
    OBJECT(CraftItemIcon, Component)
public:
    Signal<CraftItemIcon*> OnCraftItemIconPressed;

    /// `equipment` or `mod` is what the recipe makes.
    void Init(CraftItemData* craftItemData, int amountRequired, EquipmentData* equipment, ModData* mod, bool allowClick);
    CraftItemData* CraftItem() const { return _craftItem; }

protected:
    void OnCreated() override;

private:
    void OnTap();

    Ref<Button> _button;
    Ref<ItemRewardCard> _item;
    Ref<Text> _amount;
    Ref<Object> _hasEnoughObject;

    CraftItemData* _craftItem = nullptr;
    bool _allowClick = false;
};
