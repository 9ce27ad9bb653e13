#include "core/states/GameStateManager.h"
#include "core/first_time/FirstTimeLoginState.h"
#include "core/FrameOrder.h"
#include "core/states/BattleBridgeState.h"
#include "core/states/BattleState.h"
#include "core/states/HomeState.h"
#include "core/states/InitialLoadingState.h"
#include "core/states/LoginState.h"
#include "core/states/RaidSelectState.h"
#include "core/states/RewardState.h"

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

int GameStateManager::FramePhase() const { return FrameOrder::State; }

void GameStateManager::OnDestroyed() {
    _stateMachine.ForEach([this](GameState& state) { Frame::Guarded(*this, [&] { state.TearDown(); }); });
}
