#include "model/loot/CraftRecipe.h"
#include "model/loot/CraftItemData.h"

FIELDS(CraftRecipe, _craftItems)

bool CraftRecipe::TryGetCraftItemValue(const CraftItemData* key, int& value) const {
    value = 0;
    for (auto& [craftItem, amount] : _craftItems)
        if (craftItem.Data() == key) {
            value = amount;
            return true;
        }
    return false;
}
