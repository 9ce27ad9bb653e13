/*
 * Lists the fields that sum up what an account has bought.
 */
#include "model/account/AccountPurchaseHistory.h"

JSON_NAMESPACE("Common.Account")
FIELDS(AccountPurchaseHistory, StorePacksPurchaseHistory, LastIAPPurchase, LastHCPurchase, TotalIAPSpend, TotalIAPPurchases,
       TotalHCSpend, TotalHCPurchases)
