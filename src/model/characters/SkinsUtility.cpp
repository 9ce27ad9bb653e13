#include "model/characters/SkinsUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/SkinData.h"

bool SkinsUtility::IsSkinUnlocked(const UserAccount& account, const SkinData* skinData) {
    return skinData->_unlockedByDefault || account.Skins->Items.Get(skinData->_guid) > 0;
}
