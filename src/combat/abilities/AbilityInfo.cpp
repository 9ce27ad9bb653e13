/*
 * Works out once what is often asked about an ability's record, and starts the cooldown at the
 * record's starting value. The record is held by pointer and has to outlive the object.
 */
#include "combat/abilities/AbilityInfo.h"
#include "model/abilities/AbilityClassification.h"

AbilityInfo::AbilityInfo(const AbilityData* abilityData, bool isPlayerControlled)
    : IsPlayerControlled(isPlayerControlled)
    , _data(abilityData) {
    // Checked before the lines below dereference it.
    if (!_data)
        throw std::invalid_argument("an ability needs a record");
    SpawnsUnits = AbilityClassification::SummonsAdds(*_data);
    TargetsSelf = AbilityClassification::TargetsSelf(*_data);
    TargetsSquad = AbilityClassification::TargetsSquad(*_data);
    Heals = AbilityClassification::Heals(*_data);
    Resurrects = AbilityClassification::Resurrects(*_data);
    CooldownRemaining = _data->_startingCooldown;
}
