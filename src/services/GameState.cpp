/*
 * Looks up each service once, at construction; one that isn't there yet is left null and isn't
 * looked up again here.
 */
#include "services/GameState.h"
#include "services/GameStateManager.h"

GameState::GameState() {
    ServiceLocator::Populate(_gameStateManager, _uiManager, _staticDataManager, _accountManager, _assetManager);
    ServiceLocator::Populate(_networkManager, _sceneManager, _tutorialManager, _breadCrumbManager, _sessionManager);
    ServiceLocator::Populate(_audioManager, _analyticsManager);
}

bool GameState::Active() const { return _gameStateManager->CurrentState() == this; }
