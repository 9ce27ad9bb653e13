/*
 * Hands a unit to the member element for face and health, then shows a button for each of the two
 * abilities that the unit has and hides the rest.
 */
#include "battle_hud/panels/PvpUnitStatusElement.h"
#include "battle_hud/panels/GodAbilityGroup.h"
#include "battle_hud/panels/SquadMemberStatusElement.h"
#include "combat/units/Unit.h"

FIELDS(PvpUnitStatusElement, _squadMemberElement, _epicAbilityGroup, _activeAbilityGroup)

void PvpUnitStatusElement::Init(Unit* unit) {
    _squadMemberElement->Init(unit);
    auto setUp = [unit](const Ref<GodAbilityGroup>& group, bool isEpic, bool isThere) {
        // Both groups are optional, so a card laid out without one skips it.
        if (!group)
            return;
        group->SetActive(isThere);
        if (isThere)
            group->Setup(unit, isEpic);
    };
    setUp(_epicAbilityGroup, true, bool(unit->EpicAbility));
    setUp(_activeAbilityGroup, false, bool(unit->ActiveAbility));
}

void PvpUnitStatusElement::Clear() { _squadMemberElement->Clear(); }
