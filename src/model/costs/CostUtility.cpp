/*
 * Compares a price with what an account holds, and reports the amount held on the way.
 */
#include "model/costs/CostUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/costs/CostData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/Records.h"

// It goes by the ids alone: a price in something that isn't in the static data must not be free.
bool CostUtility::CanAfford(const UserAccount& account, const CostData& cost, int* amountOwned) {
    int owned = 0;
    int& result = amountOwned ? *amountOwned : owned;
    // Set before the early returns, so the caller's variable is defined even when the price is
    // free or is charged to an alliance.
    result = 0;
    if (cost._amount <= 0)
        return true;
    if (cost._isAllianceCost)
        return false;

    if (!cost._currency._guid.empty()) {
        result = account.Currencies->Items.Get(cost._currency._guid);
    } else if (!cost._energy._guid.empty()) {
        if (const UserEnergy* energy = account.Energies->UserEnergies.Find(cost._energy._guid))
            result = EnergyUtils::GetEnergyAmountSimulated(*energy, account, Records());
    } else if (!cost._craftItem._guid.empty()) {
        result = account.CraftItems->Items.Get(cost._craftItem._guid);
    } else {
        return true;
    }
    return result >= cost._amount;
}
