/*
 * Walks the loot in its order and compares guids with the two global currencies, so that gold, a
 * scroll and gems, in that order, give the scroll's currency.
 */
#include "store/recruiting/PullCurrency.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"

const CurrencyData* PullCurrencyOf(const std::vector<LootData>& loot) {
    const GlobalsData& globals = *Records().Globals();
    for (const LootData& entry : loot)
        if (entry._lootType == LootType::Currency && entry._data._guid != globals._softCurrency._guid &&
            entry._data._guid != globals._hardCurrency._guid)
            return dynamic_cast<const CurrencyData*>(entry._data.Data());
    return nullptr;
}
