/*
 * Fills one material tile of a recipe and passes its taps on. Init stores the material and the
 * click flag, hands the picture to the reward card and writes the owned and required amounts.
 * OnTap reads that flag, so a tile stays silent until an Init allows clicks.
 */
#include "characters/cards/CraftItemIcon.h"
#include "account/PlayerAccount.h"
#include "model/account/UserInventory.h"
#include "model/loot/CraftItemData.h"
#include "rewards/ItemRewardCard.h"

FIELDS(CraftItemIcon, _button, _item, _amount, _hasEnoughObject)

void CraftItemIcon::OnCreated() { _button->OnClick.AddListener(this, &CraftItemIcon::OnTap); }

void CraftItemIcon::OnTap() {
    if (_allowClick)
        OnCraftItemIconPressed.Invoke(this);
}

void CraftItemIcon::Init(CraftItemData* craftItemData, int amountRequired, EquipmentData* equipment, ModData* mod,
                         bool allowClick) {
    _craftItem = craftItemData;
    _allowClick = allowClick;
    const LootData loot(LootType::CraftItem, amountRequired, craftItemData);
    _item->Initialize(loot, std::make_shared<DeepLinkReward>(DeepLinkReward{loot, equipment, mod}));
    _item->ShowAmount(false);
    const int owned = PlayerAccount().CraftItems->Items.Get(craftItemData->_guid);
    // With 3 owned of 5 this reads "3/5" with a red 3; at 5 of 5 it turns green, the same point at
    // which the marker below appears.
    _amount->SetText(Format("<color={0}>{1}</color>/{2}", owned < amountRequired ? "red" : "green", owned, amountRequired));
    _hasEnoughObject->SetActive(owned >= amountRequired);
}
