/*
 * Ties weapons to the battles that award them and tells whether a hero may enter such a battle,
 * with IsEarned as the one test of which weapons count.
 */
#include "model/modes/WeaponQuestUtility.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"

// A weapon with craft items in its recipe doesn't count, even if a battle unlocks it.
bool WeaponQuestUtility::IsEarned(const EquipmentData& weapon) {
    return weapon._craftRecipe._craftItems.empty() && !weapon._unlockCraftingBattle._guid.empty();
}

// Walks the equipment records on each call and stops at the first match.
EquipmentData* WeaponQuestUtility::GetPrize(const BattleData& battle) {
    for (EquipmentData* weapon : AllRecords<EquipmentData>())
        if (weapon->_unlockCraftingBattle._guid == battle._guid && IsEarned(*weapon))
            return weapon;
    return nullptr;
}

// Being the next best isn't enough: the weapon must be earned, and in this very battle.
EquipmentData* WeaponQuestUtility::GetWeaponFor(const Character* seeker, const BattleData& quest) {
    EquipmentData* next = CharacterUtils::GetNextBestEquipment(seeker, EquipmentSlotType::Weapon);
    const bool waitsThere = next && IsEarned(*next) && next->_unlockCraftingBattle._guid == quest._guid;
    return waitsThere && CharacterUtils::CanEquip(seeker, next, false, true) ? next : nullptr;
}

// A battle without a prize is open even with no hero given; where there is one, a null hero is
// turned away.
bool WeaponQuestUtility::MayGo(const Character* hero, const BattleData& battle) {
    return !GetPrize(battle) || (hero && GetWeaponFor(hero, battle));
}
