/*
 * The hub of a unit's behaviour: each Update turns it towards its focus target, takes one command
 * from the strategy driver and enters the state that fits the command's type. Commands for casting
 * are checked once more first, since the target may have changed since they were made.
 */
#include "combat/movement/SearchingState.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/DashState.h"
#include "combat/movement/IdleState.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"

void SearchingState::Update() {
    UpdateRotation();
    const std::shared_ptr<UnitCommand> command = _unit->StrategyDriver->DetermineNextCommand();
    if (!command) {
        // Death is only looked at when the driver has no command, so a command that is still given
        // goes first.
        if (!_unit->IsAlive())
            _unit->Die();
    } else if (auto move = std::dynamic_pointer_cast<MoveCommand>(command))
        _stateMachine->GetState<MoveToTargetState>()->EnterMoveState(move);
    else if (auto cast = std::dynamic_pointer_cast<AbilityCommand>(command))
        StartCast(cast);
    else if (auto wait = std::dynamic_pointer_cast<WaitCommand>(command))
        _stateMachine->GetState<IdleState>()->EnterIdleState(wait);
    else if (auto dash = std::dynamic_pointer_cast<DashCommand>(command))
        _stateMachine->GetState<DashState>()->EnterDashState(dash);
    else
        throw NotImplemented("command");
}

void SearchingState::UpdateRotation() {
    const Unit* target = _unit->StrategyDriver->CurrentFocusPositioningTarget();
    if (!target)
        return;
    // Flattened after normalising, so a target almost straight above or below leaves next to no
    // length, and the unit doesn't turn.
    const Vec3 direction = Flat(Normalized(target->Position() - _unit->Position()));
    if (glm::length(direction) > 0.01f && AngleBetween(Flat(_unit->Forward()), direction) > 1)
        _unit->TurnToward(direction);
}

void SearchingState::StartCast(const std::shared_ptr<AbilityCommand>& command) {
    // The unit stays in this state, so the next Update asks for another command.
    if (!IsAbilityCommandStillValid(*command))
        return command->MarkCanceled(*_unit);
    _unit->CastingState()->EnterCastingState(command);
    _unit->OnAbilityCastStarted.Invoke(_unit, command);
}

bool SearchingState::IsAbilityCommandStillValid(const AbilityCommand& command) const {
    // Only abilities whose data asks for it are checked again; the others go ahead on the targets
    // chosen earlier.
    if (!command.RequiresTargets || !command.Ability->Data()->_recheckAimTargetsAtExecution)
        return true;
    // Only the first target counts. One that isn't a unit skips the CanBeTargeted test but must
    // still be in range.
    const TargetRef target = command.Target();
    if (!target || (target.AsUnit() && !target.AsUnit()->CanBeTargeted()))
        return false;
    return AbilityUtils::TargetInRange(*_unit, *target, command.RequiredRange());
}
