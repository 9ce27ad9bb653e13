/*
 * Checks a cost and, if it can't be paid, sends the player to a screen where he can get more.
 * Currencies lead to buying, anything else to the list of sources.
 */
#include "characters/roster/Affording.h"
#include "account/PlayerAccount.h"
#include "model/costs/CostData.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/loot/LootData.h"
#include "ui/Screens.h"

bool AffordsOrOffers(const CostData& cost) {
    if (CostUtility::CanAfford(PlayerAccount(), cost))
        return true;
    if (CurrencyData* currency = cost._currency)
        Screens::BuyCurrency(currency);
    else
        ShowSources(cost);
    return false;
}

void ShowSources(const CostData& cost) {
    // What is neither currency nor energy is treated as a craft item.
    const LootType type = cost._currency.Data() ? LootType::Currency
                          : cost._energy.Data() ? LootType::Energy
                                                : LootType::CraftItem;
    // If the cost has no item, or one that isn't StaticData, nothing opens.
    if (auto* item = dynamic_cast<StaticData*>(cost.Data()))
        Screens::ItemSources(LootData(type, 1, item, 1, false, false), nullptr, true);
}
