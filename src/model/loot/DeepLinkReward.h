#pragma once
#include "model/loot/LootData.h"

struct EquipmentData;
struct ModData;

/// What the player is after, and the gear or powerstone that he needs it for.
struct DeepLinkReward {
    LootData Loot;
    EquipmentData* Equipment = nullptr;
    ModData* Mod = nullptr;
};
