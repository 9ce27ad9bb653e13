#pragma once
#include "model/loot/LootData.h"

struct RotatingStoreItem {
    RECORD(RotatingStoreItem)
    LootData Item;
    bool Purchased = false;
    int ItemIndex = 0;  // by which it is bought
};

/// What a rotating store has on its shelves.
struct StoreInventory {
    RECORD(StoreInventory)
    std::vector<Shared<RotatingStoreItem>> StoreItems;
    int RefreshCount = 0;  // raises the price of the next one
    int LastRefreshTime = 0;
    int LastInventoryRefreshTime = 0;
    std::string StoreSetDataId;
};

struct RotatingStoreInfo {
    RECORD(RotatingStoreInfo)
    StoreInventory ItemShop;
    StoreInventory RecruitShop;
    StoreInventory AllianceShop;
    StoreInventory ExtraShardShop;
    StoreInventory PvPArenaShop;
};
