#pragma once
#include "model/costs/CostData.h"

struct Character;
struct CraftRecipe;
struct EquipmentData;
struct ModData;

/// What a character's steps up cost: screens show these prices and the server takes them. Nothing where the records name none.
struct UpgradeCosts {
    static std::vector<CostData> Materials(const CraftRecipe& recipe);
    /// The gold that is paid beside the materials.
    static std::optional<CostData> Crafting(const EquipmentData& equipment);
    /// Stops at the most that an int holds.
    static CostData Training(int64_t xp);
    /// From its present tier, beside the shards.
    static std::optional<CostData> TierUp(const Character& character);

    static std::optional<CostData> Unequipping(const ModData& stone);
    /// The gold for the stone that grows, beside its recipe's materials.
    static std::optional<CostData> Fusion(const ModData& stone);
    static std::optional<CostData> BoardLevelUp(int boardLevel);
    /// The level that the character needs for it.
    static int BoardLevelUpRequirement(int boardLevel);
};
