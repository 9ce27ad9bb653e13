#pragma once
#include "engine/base/AssetReference.h"
#include "services/GameState.h"
#include "services/ServiceLocator.h"

/// Holds the game's states and lets any code change them by their class.
class GameStateManager : public Component, public IResolvable {
    OBJECT(GameStateManager, Component)
public:
    AssetReference StaticDataCatalog;

    /// Makes the states.
    void InitialResolve() override;

    GameState* CurrentState() const { return _stateMachine.CurrentState(); }
    /// The class of the current state, or nothing.
    std::string_view CurrentStateName() const { return _stateMachine.NameOf(CurrentState()); }
    /// Until the player is signed in and has a name.
    bool IsStarting() const;
    /// Where a new player gets his name.
    void ChangeToFirstTimeLogin();
    template <class S> S* ChangeState() { return _stateMachine.template ChangeState<S>(); }
    void ChangeState(GameState* state) { _stateMachine.ChangeState(state); }
    template <class S> S* GetState() const { return _stateMachine.template GetState<S>(); }
    template <class S> bool HasState() const { return _stateMachine.template HasState<S>(); }

protected:
    int FramePhase() const override;
    void OnFrame() override { _stateMachine.Update(); }
    void OnDestroyed() override;

    StateMachine<GameState> _stateMachine;
};
