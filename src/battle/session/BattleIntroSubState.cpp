/*
 * Plays the scene's intro cinematic and starts the battle when it completes, or at once if the
 * scene has none.
 */
#include "battle/session/BattleIntroSubState.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/session/BattleState.h"
#include "battle/session/BattleStateMachine.h"

void BattleIntroSubState::Enter() {
    if (CinematicBattleSequence* intro = _battleState->CinematicSequence(CinematicBattleSequenceType::Intro)) {
        intro->OnCinematicComplete.AddListenerOneShot(this, &BattleIntroSubState::OnCinematicComplete);
        return intro->BeginSequence();
    }
    Log::Error("Tried to start intro sequence without a valid CinematicSequence in the scene. Skipping...");
    _battleState->StartBattle();
}

void BattleIntroSubState::OnCinematicComplete() {
    // The cinematic may complete after the battle has moved on to another state; starting it then
    // would be wrong.
    if (_stateMachine->CurrentState() == this)
        _battleState->StartBattle();
}
