#include "combat/movement/CinematicState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/UnitAnimationController.h"
#include "engine/base/Time.h"

void CinematicState::EnterCinematicState(std::optional<float> duration, std::string trigger) {
    _animationTrigger = std::move(trigger);
    _exitTime.reset();
    if (duration)
        _exitTime = Time::Now() + *duration;
    _stateMachine->ChangeState(this);
}

void CinematicState::Enter() { _unit->UnitAnimationController()->SetTrigger(_animationTrigger); }

void CinematicState::Update() {
    if (_exitTime && Time::Now() > *_exitTime)
        _stateMachine->ChangeToSearching();
}
