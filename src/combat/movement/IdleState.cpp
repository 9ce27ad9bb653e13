/*
 * Holds a unit until a command's time is up, or without limit if it sets none, and marks the
 * command complete on leaving.
 */
#include "combat/movement/IdleState.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/UnitCommand.h"
#include "combat/movement/UnitStateMachine.h"

void IdleState::EnterIdleState(std::shared_ptr<WaitCommand> command) {
    _stateMachine->ChangeState(this);  // first, since it may end the wait before this one
    _command = std::move(command);
    // Clears the previous wait's deadline, or an unlimited wait would end by it.
    _exitTime.reset();
    if (_command->SecondsToWait)
        _exitTime = BattleTime::Now() + *_command->SecondsToWait;
}

void IdleState::Update() {
    if (_exitTime && BattleTime::Now() > *_exitTime)
        _stateMachine->ChangeToSearching();
}

void IdleState::Exit() {
    if (_command)
        _command->MarkComplete();
}

bool IdleState::CanBeInterrupted(InterruptSource) const { return !_command || _command->CanBeInterupted; }
