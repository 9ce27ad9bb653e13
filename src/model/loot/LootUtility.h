#pragma once
#include "model/loot/LootBoxData.h"
#include "model/loot/LootRarityData.h"

struct BattleData;
struct EquipmentData;
struct UserAccount;
class StaticDataManager;

/// What loot boxes give and may give, and where an item is found.
struct LootUtility {
    /// Nothing if the roll gives nothing.
    static const LootData* RollLootTable(const LootTable& lootTable);
    /// `noDupes`: no characters that the player has, while he has fewer than `noDupeLimit` or than the box says.
    static std::vector<LootData> OpenLootBox(const LootBoxData* lootBox, const UserAccount& account, bool noDupes = false,
                                             int noDupeLimit = 0);
    /// Gear that the player's characters can use, for an entry that only names tiers. `previousRewards` isn't given again.
    static std::vector<LootData> ReplaceGuaranteedGear(const UserAccount& account, const LootData& lootItem,
                                                       const std::vector<LootData>* previousRewards = nullptr,
                                                       bool giveBestGearIfNoMatchFound = false);
    static std::vector<LootData> ReplaceAllGuaranteedGear(const UserAccount& account, const std::vector<LootData>& lootItems);

    /// Everything that a box may give. `ignoreDuplicates`: of each record only the largest amount.
    static std::vector<LootData> AllPossibleLoot(const LootBoxData* lootBox, bool ignoreDuplicates, bool extractNestedLootBox);
    /// What running events add. `showBonusLootUX`: whether that is shown as a bonus.
    static std::vector<LootData> AllPossibleEventLoot(const LootBoxData* lootBox, const UserAccount& account,
                                                      const StaticDataManager& dataManager, bool* showBonusLootUX,
                                                      bool ignoreDuplicates, bool extractNestedLootBox);
    static std::optional<LootData> FirstLoot(const LootBoxData& lootBox, LootType lootType);
    /// The most of a kind, or of one record, that a box gives; of type None if it gives none.
    static std::optional<LootData> GetBestLootOfType(const LootBoxData* lootBox, LootType type, const StaticData* item = nullptr,
                                                     bool lookInLootBoxes = true);
    /// The least.
    static std::optional<LootData> GetWorstLootOfType(const LootBoxData* lootBox, LootType type, const StaticData* item = nullptr,
                                                      bool lookInLootBoxes = true);
    static LootData* FindMatchingGuarenteedGear(std::vector<LootData>& possibleLoot, int matchMinTier, int matchMaxTier);
    /// By the record alone, whatever the kind.
    static LootData* FindMatchingLootData(std::vector<LootData>& possibleLoot, const LootData* data);
    /// Whether some of it is a currency that gets the premium frame.
    static bool HasPremiumCurrency(const std::vector<LootData>& loot);
    /// One entry for each item.
    static std::vector<LootData> AggregateLoot(const std::vector<LootData>& loot);
    static const LootRarityData* GetLootRarityData(const LootBoxData* lootBox, const StaticDataManager& staticData);
    static const LootRarityData* GetLootRarityData(const std::string& rarityTag, const StaticDataManager& staticData);

    // The smaller, the further to the front.
    static int GetUISortOrderForLootType(LootType lootType);
    static int GetUIStoreSortOrderForLootType(LootType lootType);

    /// `equipmentUpcast`: the item, if it is gear. `checkGachaScrollLinks`: a currency also stands for the characters that it
    /// buys.
    static bool DoesContainLoot(const StaticDataManager& staticDataManager, const LootData& lootItem,
                                const EquipmentData* equipmentUpcast, bool checkGachaScrollLinks,
                                const std::vector<LootData>& allPossibleLoot);
    /// Can the battle give it? `allPossibleLoot` is filled with all that it can.
    static bool DoesContainLoot(const UserAccount& account, const StaticDataManager& staticDataManager, const BattleData* battle,
                                bool checkFirstTime, const LootData& lootItem, const EquipmentData* equipmentUpcast,
                                std::vector<LootData>& allPossibleLoot);
    /// The battles of campaigns and challenges that can give it, each once.
    static std::vector<BattleData*> FindValidLocations(const UserAccount& account, const StaticDataManager& staticDataManager,
                                                       const LootData* lootItem);
};
