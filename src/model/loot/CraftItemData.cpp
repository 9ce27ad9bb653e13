#include "model/loot/CraftItemData.h"

FIELDS(CraftItemData, _name, _iconAsset, _rarityTier, _category, _itemFamily, _characterBaseClass, _softCurrencyValue,
       _classRestrictions, _hideInInventory, _hideInRewards, _hideIconInCostDisplay, _overrideDisplayCost)
NOT_IN_JSON(CraftItemData, _hideInInventory, _hideInRewards, _hideIconInCostDisplay, _overrideDisplayCost)
