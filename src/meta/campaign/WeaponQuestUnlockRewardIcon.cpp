/*
 * Paints a weapon's tier and class on a reward icon: the tier gives the numeral, the frame colour
 * and the shine, the class gives the picture.
 */
#include "meta/campaign/WeaponQuestUnlockRewardIcon.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "ui/UIUtility.h"

FIELDS(WeaponQuestUnlockRewardIcon, _unlockTier, _classIcon, _backFrame, _shineyFrame)

void WeaponQuestUnlockRewardIcon::Setup(int tier, ClassCategoryType classType) {
    const Color color = Records().Get<EquipmentGlobalsData>()->TierColor(tier);
    _unlockTier->SetText(UIUtility::ToRoman(tier));
    _classIcon->SetSprite(ClientCharacterUtility::GetIconForClassCategory(classType));
    _backFrame->SetColor(color);
    _shineyFrame->SetColor(color);
    // Odd tiers from 3 up shine: 3 and 5 do, 1, 2 and 4 do not.
    _shineyFrame->SetActive(tier > 2 && tier % 2 == 1);
}

// Only the first class counts. With no class, or one that is not a CharacterClassData, the cast
// gives null and the icon falls back to `Any`.
void WeaponQuestUnlockRewardIcon::Setup(const EquipmentData& weapon) {
    const ClassData* first = weapon._classRestrictions.empty() ? nullptr : weapon._classRestrictions.front().Data();
    auto* wielder = dynamic_cast<const CharacterClassData*>(first);
    Setup(weapon._equipmentTier, wielder ? wielder->_categoryType : ClassCategoryType::Any);
}
