#include "battle/session/BattleIntroSubState.h"
#include "battle/session/BattleStateMachine.h"
#include "core/states/BattleState.h"

void BattleIntroSubState::Enter() {
    if (_battleState->HasSequence(CinematicBattleSequenceType::Intro))
        return _battleState->BeginSequence(CinematicBattleSequenceType::Intro, {this, &BattleIntroSubState::OnCinematicComplete});
    Log::Error("Tried to start intro sequence without a valid CinematicSequence in the scene. Skipping...");
    _battleState->StartBattle();
}

void BattleIntroSubState::OnCinematicComplete() {
    if (_stateMachine->CurrentState() == this)
        _battleState->StartBattle();
}
