#pragma once
#include "model/data/StaticData.h"
#include "model/loot/IItemData.h"
#include "model/loot/LootData.h"

/// One entry of it is rolled, by weight.
struct LootTable {
    RECORD(LootTable)
    std::vector<LootData> _weightedLoot;
};

/// Grants what its tables roll, one after another.
struct LootBoxData : StaticData, ItemData<LootBoxData> {
    RECORD(LootBoxData, StaticData)
    std::vector<LootTable> _lootTables;
    AssetReference _iconAsset;
    std::string _name;
    bool _hideInInventory = false;
    bool _hideIconInCostDisplay = false;
    std::string _overrideDisplayCost;
    std::vector<std::string> _tags;  // by which events add to it
    std::string _rarityTag;
    bool _noDuplicateCharacters = false;  // while the player has fewer characters than the limit
    bool _hideInRewards = false;
    bool _hideContentsPreview = false;  // it is shown closed
    int _noDuplicatesRosterCountLimit = 0;
    bool _sendGlobalChatForShardsEarned = false;  // nothing reads it
    int _globalChatShardThreshold = 0;            // nothing reads it
    std::string _globalChatMessage;               // nothing reads it
};

struct LootBoxDataReferenceList {
    RECORD(LootBoxDataReferenceList)
    std::vector<LootBoxDataReference> list;
};
DICTIONARY(StringLootBoxDataReferenceDictionary, std::string, LootBoxDataReference)
