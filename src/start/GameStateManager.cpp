/*
 * Registers the game's states with the state machine, tells whether the player is still on the way
 * in, and tears the states down with the manager. Code elsewhere reaches the states by type
 * through GetState and ChangeState, so a new state needs its line in InitialResolve.
 */
#include "services/GameStateManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle/session/BattleState.h"
#include "battle_setup/RaidSelectState.h"
#include "meta/home/HomeState.h"
#include "rewards/RewardState.h"
#include "services/FrameOrder.h"
#include "start/first_time/FirstTimeLoginState.h"
#include "start/InitialLoadingState.h"
#include "start/LoginState.h"

FIELDS(GameStateManager, StaticDataCatalog)

void GameStateManager::InitialResolve() {
    _stateMachine.RegisterState<RaidSelectState>();
    _stateMachine.RegisterState<HomeState>();
    _stateMachine.RegisterState<BattleState>();
    _stateMachine.RegisterState<RewardState>();
    _stateMachine.RegisterState<LoginState>();
    _stateMachine.RegisterState<InitialLoadingState>();
    _stateMachine.RegisterState<FirstTimeLoginState>();
    _stateMachine.RegisterState<BattleBridgeState>();
}

// True from the initial loading up to the end of either login state.
bool GameStateManager::IsStarting() const {
    return GetState<InitialLoadingState>()->Active() || GetState<LoginState>()->Active() ||
           GetState<FirstTimeLoginState>()->Active();
}

void GameStateManager::ChangeToFirstTimeLogin() { ChangeState<FirstTimeLoginState>(); }

int GameStateManager::FramePhase() const { return FrameOrder::State; }

void GameStateManager::OnDestroyed() {
    // Each state is guarded by itself, so an exception in one TearDown doesn't keep the others
    // from theirs.
    _stateMachine.ForEach([this](GameState& state) { Frame::Guarded(*this, [&] { state.TearDown(); }); });
}
