#pragma once
#include "model/abilities/UnlockableAbility.h"
#include "model/characters/ClassTypes.h"
#include "model/stats/StatType.h"
#include "model/units/ClassData.h"

/// The class of a unit that players collect: what it is in a squad, and the abilities that it gains.
struct CharacterClassData : ClassData {
    RECORD(CharacterClassData, ClassData)
    ClassRoleType _role = ClassRoleType::Tank;
    ClassRangeType _rangeType = ClassRangeType::Melee;
    ClassDamageType _damageType = ClassDamageType::Physical;
    ClassCategoryType _categoryType = ClassCategoryType::PhysicalRanged;
    CharacterBaseClass _characterBaseClass = CharacterBaseClass::None;
    CharacterRarity _characterRarity = CharacterRarity::Common;
    StatType _classSpecialStat = StatType::HitPoints;  // what a modifier of ClassSpecial stands for
    ActiveAbilityDataEntry _activeAbility;
    std::vector<UnlockableAbilityWrapper> _unlockableSpawnAbilities;
    std::vector<UnlockableAbilityWrapper> _unlockableAbilities;
    ActiveAbilityDataEntry _epicAbility;  // none without its ability

    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
