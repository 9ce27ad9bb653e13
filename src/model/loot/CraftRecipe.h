#pragma once
#include "model/data/StaticDataReference.h"

using CraftItemDataReferenceIntDictionary = Pairs<CraftItemDataReference, int>;
using CraftItemDataIntDictionary = OrderedMap<CraftItemData*, int>;

/// How much of each material something needs.
struct CraftRecipe {
    RECORD(CraftRecipe)
    CraftItemDataReferenceIntDictionary _craftItems;

    bool TryGetCraftItemValue(const CraftItemData* key, int& value) const;
};
