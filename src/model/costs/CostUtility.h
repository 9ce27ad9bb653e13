#pragma once

struct CostData;
struct UserAccount;

struct CostUtility {
    /// `amountOwned`: what the player has of the price's item.
    static bool CanAfford(const UserAccount& account, const CostData& cost, int* amountOwned = nullptr);
};
