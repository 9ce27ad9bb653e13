/*
 * Creates a unit's states once, to be reused for its whole life, and ties each to its unit and
 * machine as it is registered. The constructor enters none, so somebody must make the first
 * change.
 */
#include "combat/movement/UnitStateMachine.h"
#include "combat/abilities/CastingState.h"
#include "combat/movement/CinematicState.h"
#include "combat/movement/DashState.h"
#include "combat/movement/DeathState.h"
#include "combat/movement/IdleState.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/PushpullState.h"
#include "combat/movement/ReviveState.h"
#include "combat/movement/SearchingState.h"

UnitStateMachine::UnitStateMachine(Unit* unit)
    : _unit(unit) {
    RegisterState<IdleState>();
    RegisterState<CinematicState>();
    RegisterState<MoveToTargetState>();
    RegisterState<SearchingState>();
    RegisterState<CastingState>();
    RegisterState<DeathState>();
    RegisterState<PushpullState>();
    RegisterState<DashState>();
    RegisterState<ReviveState>();
}

void UnitStateMachine::Register(std::type_index type, std::string_view name, std::unique_ptr<UnitState> state) {
    // Comes before the move, which leaves `state` empty.
    state->Init(_unit, this);
    StateMachine::Register(type, name, std::move(state));
}

// Lets other states return to searching without including SearchingState.
void UnitStateMachine::ChangeToSearching() { ChangeState<SearchingState>(); }
