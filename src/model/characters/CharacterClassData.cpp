/*
 * Lists the fields of a character class and collects its abilities for preloading, whether
 * unlockable, active or epic.
 */
#include "model/characters/CharacterClassData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(CharacterClassData, _role, _rangeType, _damageType, _categoryType, _characterBaseClass, _characterRarity,
       _classSpecialStat, _activeAbility, _unlockableSpawnAbilities, _unlockableAbilities, _epicAbility)

void CharacterClassData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChildren(_unlockableAbilities, list);
    PreloadableUtility::PopulateChildren(_unlockableSpawnAbilities, list);
    PreloadableUtility::PopulateChild(&_activeAbility, list);
    PreloadableUtility::PopulateChild(&_epicAbility, list);
    // This override replaces the base's method, so without this call the children of `ClassData`
    // would be left out.
    ClassData::PopulateChildren(list);
}
