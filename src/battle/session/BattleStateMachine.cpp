#include "battle/session/BattleStateMachine.h"
#include "battle/session/BattleEndSubState.h"
#include "battle/session/BattleInProgressState.h"
#include "battle/session/BattleIntroSubState.h"
#include "battle/session/BattleLoadSubState.h"
#include "battle/session/BattlePhaseTransitionSubState.h"

BattleStateMachine::BattleStateMachine(BattleState* battleState)
    : _battleState(battleState) {
    RegisterState<BattleLoadSubState>();
    RegisterState<BattleIntroSubState>();
    RegisterState<BattleInProgressState>();
    RegisterState<BattlePhaseTransitionSubState>();
    RegisterState<BattleEndSubState>();
}

void BattleStateMachine::Register(std::type_index type, std::string_view name, std::unique_ptr<BattleSubState> state) {
    state->Init(_battleState, this);
    StateMachine::Register(type, name, std::move(state));
}
