/*
 * Keeps totals of an account's purchases and the last of them, with real money and premium
 * currency counted apart.
 */
#pragma once
#include "model/data/Dictionaries.h"

struct AccountPurchaseHistory {
    RECORD(AccountPurchaseHistory)
    StringIntDictionary StorePacksPurchaseHistory;
    double LastIAPPurchase = 0;  // for real money
    double LastHCPurchase = 0;   // for premium currency
    float TotalIAPSpend = 0;
    int TotalIAPPurchases = 0;
    float TotalHCSpend = 0;
    int TotalHCPurchases = 0;
};
