/*
 * Lists the fields of the account's level, its store packs and its favourite character.
 */
#include "model/account/AccountProgressInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(AccountProgressInfo, MinimumLevel, AccountLevel, AccountXPProgress, StorePacksPurchased, StorePacksStartDate,
       LastStorePackRefreshTime, FavoriteCharacterId, FavoriteCharacterSkin)
