#pragma once
#include "engine/base/Fields.h"

/// How a loot box of one rarity tag is shown.
struct LootRarityData {
    RECORD(LootRarityData)
    std::string Tag;
    std::string DisplayName;  // nothing reads it
    Color UIColor{0, 0, 0, 0};
    bool UIShiney = false;
    bool ShowChestInCombat = false;
    AssetReference BattleDoober;  // the treasure that lies on the ground
};
