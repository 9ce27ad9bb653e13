/*
 * Lists the fields of a requirement and of a squad's list of requirements.
 */
#include "model/characters/CharacterRequirementData.h"

FIELDS(CharacterRequirementData, _classRestriction, _roleRestriction, _categoryRestriction, _damageTypeRestriction,
       _factionRestrictions, _tierRestriction)
FIELDS(CharacterRequirementList, RequirementsList)
