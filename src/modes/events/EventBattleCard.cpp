#include "modes/events/EventBattleCard.h"
#include "account/AccountManager.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterRequirementData.h"
#include "model/characters/CharacterUtils.h"
#include "model/units/UnitData.h"

bool EventBattleCard::HasRequiredCharacter(const AccountManager* accountManager, const CharacterRequirementData* chrRecData) {
    const CharacterClassData* wanted = chrRecData ? chrRecData->_classRestriction.Data() : nullptr;
    if (!wanted)
        return true;
    const UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(wanted);
    const Shared<Character> hero = unit ? accountManager->GetCharacterByUnitID(unit->_guid, true) : nullptr;
    return hero && hero->CurrentTier >= chrRecData->_tierRestriction;
}
