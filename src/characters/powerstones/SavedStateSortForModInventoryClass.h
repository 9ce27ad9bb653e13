#pragma once
#include "model/characters/ModData.h"

/// Which stones a list shows, and in which order.
struct SavedStateSortForModInventoryClass {
    enum class SortModMethod { Tier, Shape, Newest };

    SortModMethod SortMethod = SortModMethod::Tier;
    bool IncludeEquipped = false, IncludeLocked = false;
    std::vector<ModShape> FilterModShapesList;  // these are left out
    std::vector<StatType> FilterByStatsList;    // a stone needs one of these substats, if there are any

    /// Every stone, by tier.
    void Reset() { *this = {.IncludeEquipped = true, .IncludeLocked = true}; }
};
