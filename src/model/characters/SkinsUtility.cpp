/*
 * Answers whether an account has a skin and whether that skin can be bought.
 */
#include "model/characters/SkinsUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/SkinData.h"
#include "model/units/UnitData.h"

bool SkinsUtility::IsSkinUnlocked(const UserAccount& account, const SkinData* skinData) {
    // A default skin counts as unlocked without an inventory entry.
    return skinData->_unlockedByDefault || account.Skins->Items.Get(skinData->_guid) > 0;
}

bool SkinsUtility::IsSold(const SkinData* skinData, const UnitData* unit) {
    // The unit's loyalty skin isn't sold even if it carries a price.
    return skinData->_guid != unit->_loyaltySkin._guid && !skinData->_notPurchaseableForSkinCurrency &&
           skinData->_cost._amount > 0;
}
