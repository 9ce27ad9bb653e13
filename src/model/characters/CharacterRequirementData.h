#pragma once
#include "model/characters/ClassTypes.h"
#include "model/data/StaticDataReference.h"

/// Which characters one slot of a battle takes.
struct CharacterRequirementData {
    VALUE(CharacterRequirementData)
    CharacterClassDataReference _classRestriction;
    ClassRoleType _roleRestriction = ClassRoleType::Any;
    ClassCategoryType _categoryRestriction = ClassCategoryType::Any;
    ClassDamageType _damageTypeRestriction = ClassDamageType::Any;
    std::vector<FactionDataReference> _factionRestrictions;
    int _tierRestriction = 0;
};

/// The slots of one squad, in their order.
struct CharacterRequirementList {
    RECORD(CharacterRequirementList)
    std::vector<CharacterRequirementData> RequirementsList;
};
