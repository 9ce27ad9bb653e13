/*
 * Keeps a revived unit in its reviving animation for a fixed stretch of battle time, then sends it
 * back to searching. Exit clears the flag that Enter set, so the animation doesn't outlast the
 * state.
 */
#include "combat/movement/ReviveState.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/UnitAnimationController.h"

static constexpr float REVIVE_TIME = 1.6f;  // seconds

void ReviveState::Enter() {
    _exitTime = BattleTime::Now() + REVIVE_TIME;
    _unit->UnitAnimationController()->SetIsDead(false);
    _unit->UnitAnimationController()->SetIsReviving(true);
}

void ReviveState::Update() {
    if (BattleTime::Now() > _exitTime)
        _stateMachine->ChangeToSearching();
}

void ReviveState::Exit() {
    _unit->UnitAnimationController()->SetIsReviving(false);
    _unit->UnitAnimationController()->ResetAnimation();
}
