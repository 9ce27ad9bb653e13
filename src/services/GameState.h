#pragma once
#include "services/StateMachine.h"

class AccountManager;
class AnalyticsManager;
class AssetManager;
class AudioManager;
class BreadcrumbManager;
class ClientStaticDataManager;
class GameStateManager;
class HttpManager;
class SceneLoadingManager;
class SessionManager;
class TutorialManager;
class UIManager;

/// One of the great stretches of the game: loading, home, a battle. Made once, with its services, and entered again and again.
class GameState : public State {
public:
    GameState();

    void Enter() override {}
    void Update() override {}
    void Exit() override {}
    /// The game state manager goes.
    virtual void TearDown() {}

    bool Active() const;

protected:
    GameStateManager* _gameStateManager;
    UIManager* _uiManager;
    SessionManager* _sessionManager;
    ClientStaticDataManager* _staticDataManager;
    AccountManager* _accountManager;
    AssetManager* _assetManager;
    HttpManager* _networkManager;
    SceneLoadingManager* _sceneManager;
    TutorialManager* _tutorialManager;
    BreadcrumbManager* _breadCrumbManager;
    AudioManager* _audioManager;
    AnalyticsManager* _analyticsManager;
};
