/*
 * Builds a price from an item, finds the item behind a price, and picks a price from a list by how
 * often something was done.
 */
#include "model/costs/CostData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/loot/CraftItemData.h"

FIELDS(CostData, _currency, _energy, _craftItem, _amount, _isAllianceCost)

CostData::CostData(IItemData* data, int amount)
    : CostData() {
    // At most the cast that fits the item's class yields a pointer; the other references are set
    // to null.
    _currency = dynamic_cast<CurrencyData*>(data);
    _energy = dynamic_cast<EnergyData*>(data);
    _craftItem = dynamic_cast<CraftItemData*>(data);
    _amount = amount;
}

IItemData* CostData::Data() const {
    if (CurrencyData* currency = _currency)
        return currency;
    if (EnergyData* energy = _energy)
        return energy;
    return _craftItem.Data();
}

JSON_NAMESPACE("Common.GameData")
FIELDS(CostCollection, _costs)

const CostData& CostCollection::At(int time) const { return _costs.at(std::min(size_t(std::max(time, 0)), _costs.size() - 1)); }
