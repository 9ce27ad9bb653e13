/*
 * Decides whether an account has a skin: by default, or by holding at least one.
 */
#include "characters/rules/SkinsUtility.h"
#include "model/SkinData.h"
#include "model/UserAccount.h"
#include "model/UserInventory.h"

bool SkinsUtility::IsSkinUnlocked(const UserAccount& account, const SkinData* skinData) {
    return skinData->_unlockedByDefault || account.Skins->Items.Get(skinData->_guid) > 0;
}
