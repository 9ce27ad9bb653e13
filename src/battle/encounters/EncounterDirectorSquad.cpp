/*
 * Casts the director's active ability when a button asks for it. OrderUseLeaderAbility takes the
 * caller's targets or lets ChooseTargets find some, and lowers the tracking parameter of a limited
 * ability after the cast is accepted.
 */
#include "battle/encounters/EncounterDirectorSquad.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/UnitManager.h"
#include "model/abilities/GodAbilityData.h"
#include "services/ServiceLocator.h"

EncounterDirectorSquad::EncounterDirectorSquad(Unit* director)
    : _director(director) {}

Unit* EncounterDirectorSquad::ActiveAbilityUnit() const { return _director.Get(); }

static std::vector<TargetRef> ChooseTargets(const IActiveAbility& ability) {
    // Any affiliation other than Enemy looks for a unit on the player's side. The first living one
    // found is taken, not the nearest.
    const bool atEnemy = ability.PrimaryTargetType() == TargetAffiliation::Enemy;
    Unit* first = ServiceLocator::Get<UnitManager>()->Units().FirstOrDefault(
        [&](Unit* unit) { return unit->IsAlive() && unit->PlayerControlled != atEnemy; });
    if (!first)
        return {};
    // Ground aims need a position, so the unit is used only for where it stands now. Other aims go
    // on with no targets.
    switch (ability.AimType()) {
    case ActiveAbilityAimType::FixedSelf:
    case ActiveAbilityAimType::FixedSelfAoe: return atEnemy ? std::vector<TargetRef>() : std::vector<TargetRef>{first};
    case ActiveAbilityAimType::Summon:
    case ActiveAbilityAimType::GroundTarget: return {GroundPositionFocus::At(first->Position())};
    default: return {};
    }
}

bool EncounterDirectorSquad::OrderUseLeaderAbility(const std::vector<TargetRef>& targets, bool allowCastInPlace) {
    if (!_director || !_director->ActiveAbility)
        return false;
    const IActiveAbility& ability = *_director->ActiveAbility->ActiveAbilityData;
    // A refused cast returns here, before the count below, so it costs no use.
    if (!_director->AttemptActiveAbility(allowCastInPlace, targets.empty() ? ChooseTargets(ability) : targets))
        return false;
    auto* god = dynamic_cast<const GodAbilityData*>(&ability);
    // The uses left are kept as an encounter parameter: 3 becomes 2, and events that wait on the
    // parameter are told.
    if (god && god->_usageRestiction == UsageRestrictionType::EncounterParameter) {
        auto* manager = ServiceLocator::Get<EncounterManager>();
        const std::string& uses = god->_usagesTrackingEncounterParamenter;
        manager->UpdateParameter(uses, manager->GetCurrentEncounterParameter(uses) - 1);
    }
    return true;
}
