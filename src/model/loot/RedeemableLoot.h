#pragma once
#include "model/loot/LootData.h"

ENUM(RedeemState, AdminOnly, Active, Inactive)

/// What a code gives to those who enter it.
struct RedeemableLoot {
    RECORD(RedeemableLoot)
    std::string Id;
    std::string RedeemCode;
    double CreationDate = 0;
    double ExpirationDate = 0;
    std::string SenderId;
    RedeemState State = RedeemState::AdminOnly;
    int TotalRedemptions = 0;
    int MaxRedemptions = 0;
    std::vector<LootData> Loot;
};
