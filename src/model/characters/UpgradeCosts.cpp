/*
 * Looks up the price of each upgrade step in the static records. Most methods turn a tier or level
 * into an index and pass it to Entry, which answers with nothing outside the table. Training is
 * computed from a rate instead, and materials are copied from a recipe.
 */
#include "model/characters/UpgradeCosts.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/characters/ModData.h"
#include "model/characters/ModGlobalsData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"

static std::optional<CostData> Entry(const CostCollection& costs, int index) {
    // The cast turns a negative index into a huge one, so this single comparison also rejects tier
    // or level 0 where the caller subtracts 1.
    return size_t(index) < costs._costs.size() ? std::optional(costs._costs[size_t(index)]) : std::nullopt;
}

static const ModGlobalsData& ModGlobals() { return *Records().Get<ModGlobalsData>(); }

std::vector<CostData> UpgradeCosts::Materials(const CraftRecipe& recipe) {
    std::vector<CostData> costs;
    for (auto& [material, amount] : recipe._craftItems) {
        CostData& cost = costs.emplace_back();
        cost._craftItem = material;
        cost._amount = amount;
    }
    return costs;
}

std::optional<CostData> UpgradeCosts::Crafting(const EquipmentData& equipment) {
    return Entry(Records().Get<EquipmentGlobalsData>()->_softCurrencyCraftingCostsPerTier, equipment._equipmentTier - 1);
}

CostData UpgradeCosts::Training(int64_t xp) {
    CostData cost;
    cost._currency = Records().Globals()->_softCurrency;
    cost._amount = ToInt(double(xp) * Records().Globals()->_softCurrencyPerTrainingXP);
    return cost;
}

std::optional<CostData> UpgradeCosts::TierUp(const Character& character) {
    // Indexed by the tier itself, without subtracting 1: the first entry is the price of leaving
    // tier 0.
    return Entry(Records().Globals()->_characterTierUpCosts, character.CurrentTier);
}

std::optional<CostData> UpgradeCosts::Unequipping(const ModData& stone) {
    return Entry(ModGlobals()._unequipCostsByTier, stone._tier - 1);
}

std::optional<CostData> UpgradeCosts::Fusion(const ModData& stone) {
    return Entry(ModGlobals()._softCurrencyFusionCostsPerTier, stone._tier - 1);
}

std::optional<CostData> UpgradeCosts::BoardLevelUp(int boardLevel) {
    return Entry(ModGlobals()._modBoardLevelUpCosts, boardLevel - 1);
}

int UpgradeCosts::BoardLevelUpRequirement(int boardLevel) {
    const std::vector<int>& levels = ModGlobals()._modBoardCharacterLevelRequirements;
    // Board level 1 reads the first entry. Outside the table the answer is 0, which demands no
    // level.
    return size_t(boardLevel - 1) < levels.size() ? levels[size_t(boardLevel - 1)] : 0;
}
