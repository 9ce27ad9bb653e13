#include "battle/session/BattlePhaseTransitionSubState.h"
#include "battle/session/BattleState.h"

void BattlePhaseTransitionSubState::Enter() {
    CleanUp();
    LoadNextBattle();
}

void BattlePhaseTransitionSubState::CleanUp() { _battleState->CloseHud(); }
void BattlePhaseTransitionSubState::LoadNextBattle() { _battleState->LoadBattle(NextPhaseBattleParams); }
