/*
 * Lists the fields of the five rotating shops, of a shop's inventory and of a single item.
 */
#include "model/account/RotatingStoreInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(RotatingStoreItem, Item, Purchased, ItemIndex)
FIELDS(StoreInventory, StoreItems, RefreshCount, LastRefreshTime, LastInventoryRefreshTime, StoreSetDataId)
FIELDS(RotatingStoreInfo, ItemShop, RecruitShop, AllianceShop, ExtraShardShop, PvPArenaShop)
