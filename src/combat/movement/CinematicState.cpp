/*
 * Triggers one animation and holds the unit until an optional deadline passes; trigger and
 * deadline are stored before ChangeState, so that Enter finds them.
 */
#include "combat/movement/CinematicState.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/UnitAnimationController.h"

void CinematicState::EnterCinematicState(std::optional<float> duration, std::string trigger) {
    _animationTrigger = std::move(trigger);
    // Drops the deadline of an earlier scene.
    _exitTime.reset();
    if (duration)
        _exitTime = BattleTime::Now() + *duration;
    _stateMachine->ChangeState(this);
}

void CinematicState::Enter() { _unit->UnitAnimationController()->SetTrigger(_animationTrigger); }

void CinematicState::Update() {
    if (_exitTime && BattleTime::Now() > *_exitTime)
        _stateMachine->ChangeToSearching();
}
