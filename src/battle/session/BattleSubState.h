#pragma once
#include "services/StateMachine.h"

class AccountManager;
class AnalyticsManager;
class AssetManager;
class AudioManager;
class BattleInputManager;
class BattleState;
class BattleStateMachine;
class ClientStaticDataManager;
class EncounterManager;
class GameStateManager;
class HazardManager;
class HttpManager;
class RandomManager;
class SceneLoadingManager;
class UIManager;
class UnitManager;

/// One stretch of a battle, with the services that they all use. Made anew for each battle, and kept through its phases.
class BattleSubState : public State, public Referable {
public:
    BattleSubState();
    void Init(BattleState* battleState, BattleStateMachine* stateMachine);

    void Enter() override {}
    void Update() override {}
    /// Comes by the battle's clock, not by frames.
    virtual void Step() {}
    void Exit() override {}

protected:
    BattleState* _battleState = nullptr;
    BattleStateMachine* _stateMachine = nullptr;
    UnitManager* _unitManager;
    UIManager* _uiManager;
    ClientStaticDataManager* _staticDataManager;
    EncounterManager* _encounterManager;
    RandomManager* _random;
    BattleInputManager* _battleInputManager;
    GameStateManager* _gameStateManager;
    HazardManager* _hazardManager;
    AssetManager* _assetManager;
    AccountManager* _accountManager;
    SceneLoadingManager* _sceneManager;
    AudioManager* _audioManager;
    AnalyticsManager* _analyticsManager;
    HttpManager* _networkManager;
};
