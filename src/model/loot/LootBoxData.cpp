#include "model/loot/LootBoxData.h"

FIELDS(LootTable, _weightedLoot)
FIELDS(LootBoxData, _lootTables, _iconAsset, _name, _hideInInventory, _hideIconInCostDisplay, _overrideDisplayCost, _tags,
       _rarityTag, _noDuplicateCharacters, _hideInRewards, _hideContentsPreview, _noDuplicatesRosterCountLimit,
       _sendGlobalChatForShardsEarned, _globalChatShardThreshold, _globalChatMessage)
NOT_IN_JSON(LootBoxData, _name, _hideInInventory, _hideIconInCostDisplay, _overrideDisplayCost)
FIELDS(LootBoxDataReferenceList, list)
