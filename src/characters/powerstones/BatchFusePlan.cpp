/*
 * Plans fusions in two steps without changing the account. AllPossible walks the tiers upwards and
 * pairs each stone that can grow with the stones it consumes, keeping a running total of materials
 * so that the fusions are affordable together. The constructor then takes the first `count` of
 * those pairs and sums up what they cost.
 */
#include "characters/powerstones/BatchFusePlan.h"
#include "characters/powerstones/ModFusion.h"
#include "model/account/UserAccount.h"
#include "model/characters/ModInventory.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CostUtility.h"
#include <deque>

// Works on its own copy of the list and returns it with the stone's recipe added. An item already
// listed grows instead of appearing twice: 5 of an item plus 3 more becomes one entry of 8.
static std::vector<CostData> WithRecipeOf(const ModData& stone, std::vector<CostData> materials) {
    for (const CostData& more : UpgradeCosts::Materials(stone._fusionRecipe)) {
        auto same =
            std::ranges::find(materials, more._craftItem._guid, [](const CostData& cost) { return cost._craftItem._guid; });
        if (same == materials.end())
            materials.push_back(more);
        else
            AddSaturating(same->_amount, more._amount);
    }
    return materials;
}

static std::deque<const Mod*> FreeStonesOfTier(const UserAccount& account, int tier) {
    std::deque<const Mod*> stones;
    for (const Shared<Mod>& mod : account.Mods->AllMods)
        if (const ModData* data = ModsUtility::ModData(mod.get()); data && data->_tier == tier && ModFusion::IsFree(*mod))
            stones.push_back(mod.get());
    return stones;
}

static const Mod* TakeFirst(std::deque<const Mod*>& stones) {
    const Mod* first = stones.front();
    stones.pop_front();
    return first;
}

IntIntListDictionary BatchFusePlan::AllPossible(const UserAccount& account, int highestTier) {
    IntIntListDictionary possible;
    std::vector<CostData> committed;
    auto isAffordable = [&](const CostData& cost) { return CostUtility::CanAfford(account, cost); };
    for (int tier = 1; tier < highestTier; tier++) {
        std::deque<const Mod*> candidates = FreeStonesOfTier(account, tier), setAside;
        while (!candidates.empty()) {
            const Mod* target = TakeFirst(candidates);
            const ModData& data = *ModsUtility::ModData(target);
            // Checked against everything committed so far plus this recipe. With 10 of a material
            // and 4 per fusion, the third fusion would need 12 and is refused.
            std::vector<CostData> needed = WithRecipeOf(data, committed);
            // A stone that can't grow may still be consumed by another of its tier, so it is kept
            // as food.
            if (!ModsUtility::GetNextTierMod(&data) || !UpgradeCosts::Fusion(data) || !std::ranges::all_of(needed, isAffordable))
                setAside.push_back(target);
            else if (int(setAside.size() + candidates.size()) >= data._fusionModsRequired) {
                // Committed only once there is enough food. If five stones need 2 each, the first
                // consumes two, the fourth finds only one left, and no second fusion is planned.
                committed = std::move(needed);
                std::vector<int>& food = possible[target->ModId];
                // Stones that can't grow go first, which saves the remaining candidates to be
                // targets themselves.
                while (int(food.size()) < data._fusionModsRequired)
                    food.push_back(TakeFirst(setAside.empty() ? candidates : setAside)->ModId);
            }
        }
    }
    return possible;
}

// Expects pairs from AllPossible, which has already made sure that each target has a fusion cost;
// value() would throw without one.
BatchFusePlan::BatchFusePlan(const UserAccount& account, const IntIntListDictionary& possible, int count) {
    for (auto& [target, food] : possible) {
        const ModData* data = ModsUtility::ModData(account.Mods->GetMod(target).get());
        if (!data || int(Fusions.size()) >= count)
            break;
        Fusions[target] = food;
        AddSaturating(SoftCurrencyCost, UpgradeCosts::Fusion(*data).value()._amount);
        // Food has the same tier as its target, so the target's tier serves as the key.
        ConsumedByTier[data->_tier] += int(food.size());
        Materials = WithRecipeOf(*data, std::move(Materials));
    }
}
