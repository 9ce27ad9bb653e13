/*
 * Gets the unit manager on construction; the unit and machine stay null until Init.
 */
#include "combat/movement/UnitState.h"
#include "combat/units/UnitManager.h"
#include "services/ServiceLocator.h"

UnitState::UnitState() { ServiceLocator::Populate(_unitManager); }

void UnitState::Init(Unit* unit, UnitStateMachine* stateMachine) {
    _unit = unit;
    _stateMachine = stateMachine;
}
