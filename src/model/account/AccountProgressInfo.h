#pragma once
#include "model/data/Dictionaries.h"

struct AccountProgressInfo {
    RECORD(AccountProgressInfo)
    int MinimumLevel = 1;
    int AccountLevel = 1;
    int AccountXPProgress = 0;                   // inside the current level
    StringIntDictionary StorePacksPurchased;     // by store entry, in its current window
    StringDoubleDictionary StorePacksStartDate;  // of that window
    double LastStorePackRefreshTime = 0;
    std::string FavoriteCharacterId;
    std::string FavoriteCharacterSkin;
};
