/*
 * Deals with prices for the powerstone windows: it asks before a paid unequip, checks whether a
 * set of costs can be met and fills material icons. It keeps no state of its own.
 */
#include "characters/powerstones/ModPayments.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/roster/Affording.h"
#include "model/characters/ModData.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CostUtility.h"
#include "model/loot/CraftItemData.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"

namespace ModPayments {

void ConfirmUnequip(const ModData& stone, Action takeOff) {
    const std::optional<CostData> cost = UpgradeCosts::Unequipping(stone);
    // Without a price the stone comes off at once and no question is asked. If the player can't
    // pay, he gets the offer instead and takeOff is dropped.
    if (!cost)
        takeOff();
    else if (AffordsOrOffers(*cost))
        Reopen<ConfirmGemSpendPanel>()->ShowModUnequipCost(*cost, std::move(takeOff));
}

bool HasAll(const std::vector<CostData>& costs) {
    // Tests each cost by itself. An empty list passes.
    return std::ranges::all_of(costs, [](const CostData& cost) { return CostUtility::CanAfford(PlayerAccount(), cost); });
}

void ShowMaterials(const std::vector<Ref<CraftItemIcon>>& icons, const std::vector<CostData>& materials, ModData* makes) {
    if (materials.size() > icons.size())
        Log::Error("not enough craft item slots in UI. need {0}", materials.size());
    // With 5 materials and 4 icons, the error is logged and the loop fills the first 4.
    IfThere::ShowFirst(icons, int(materials.size()));
    for (size_t i = 0; i < std::min(icons.size(), materials.size()); i++)
        icons[i]->Init(materials[i]._craftItem, materials[i]._amount, nullptr, makes, true);
}

void ShowFusionMaterials(const std::vector<Ref<CraftItemIcon>>& icons, ModData& stone) {
    ShowMaterials(icons, UpgradeCosts::Materials(stone._fusionRecipe), &stone);
}

}  // namespace ModPayments
