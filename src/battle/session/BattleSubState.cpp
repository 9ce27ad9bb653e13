#include "battle/session/BattleSubState.h"
#include "services/ServiceLocator.h"

BattleSubState::BattleSubState() {
    ServiceLocator::Populate(_unitManager, _uiManager, _staticDataManager, _encounterManager, _random);
    ServiceLocator::Populate(_battleInputManager, _gameStateManager, _hazardManager, _assetManager, _accountManager);
    ServiceLocator::Populate(_sceneManager, _audioManager, _analyticsManager, _networkManager);
}

void BattleSubState::Init(BattleState* battleState, BattleStateMachine* stateMachine) {
    _battleState = battleState;
    _stateMachine = stateMachine;
}
