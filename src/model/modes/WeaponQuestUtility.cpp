#include "model/modes/WeaponQuestUtility.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"

bool WeaponQuestUtility::IsEarned(const EquipmentData& weapon) {
    return weapon._craftRecipe._craftItems.empty() && !weapon._unlockCraftingBattle._guid.empty();
}

EquipmentData* WeaponQuestUtility::GetWeaponFor(const Character* seeker, const BattleData& quest) {
    EquipmentData* next = CharacterUtils::GetNextBestEquipment(seeker, EquipmentSlotType::Weapon);
    const bool waitsThere = next && IsEarned(*next) && next->_unlockCraftingBattle._guid == quest._guid;
    return waitsThere && CharacterUtils::CanEquip(seeker, next, false, true) ? next : nullptr;
}
