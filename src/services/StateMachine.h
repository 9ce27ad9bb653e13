#pragma once
#include "engine/base/Signal.h"
#include <memory>
#include <typeindex>

/// A way of being that something is in for a while.
class State {
public:
    virtual ~State() = default;
    virtual void Enter() = 0;
    virtual void Update() = 0;
    virtual void Exit() = 0;
};

/// Keeps one object for each state that is registered, and leaves one for another.
template <class T> class StateMachine {
public:
    Signal<T*, T*> StateChangeSignal;  // the one before, the one now

    virtual ~StateMachine() = default;

    T* CurrentState() const { return _currentState; }
    template <class S> S* RegisterState() {
        auto made = std::make_unique<S>();
        S* state = made.get();
        Register(typeid(S), ClassName<S>(), std::move(made));
        return state;
    }
    /// To the current state too: it is left and entered again. Nothing leaves the machine without a state.
    void ChangeState(T* state) {
        T* previous = _currentState;
        if (previous)
            previous->Exit();
        _currentState = state;
        if (state)
            state->Enter();
        StateChangeSignal.Invoke(previous, _currentState);
    }
    template <class S> S* ChangeState() {
        S* state = GetState<S>();
        ChangeState(static_cast<T*>(state));
        return state;
    }
    template <class S> S* GetState() const {
        for (auto& [type, name, state] : _stateLookup)
            if (type == typeid(S))
                return static_cast<S*>(state.get());
        Log::Error("No State of type {0} is registered with the StateMachine.", ClassName<S>());
        throw std::out_of_range("no state " + std::string(ClassName<S>()));
    }
    template <class S> bool HasState() const {
        return std::any_of(_stateLookup.begin(), _stateLookup.end(), [](auto& entry) { return entry.type == typeid(S); });
    }
    /// The class of a registered state; empty for any other.
    std::string_view NameOf(const T* state) const {
        for (auto& entry : _stateLookup)
            if (entry.state.get() == state)
                return entry.name;
        return {};
    }
    void Update() {
        if (_currentState)
            _currentState->Update();
    }
    /// In the order of their registration.
    template <class Visit> void ForEach(Visit visit) const {
        for (auto& entry : _stateLookup)
            visit(*entry.state);
    }

protected:
    virtual void Register(std::type_index type, std::string_view name, std::unique_ptr<T> state) {
        for (auto& entry : _stateLookup)
            if (entry.type == type) {
                _replaced.push_back(std::exchange(entry.state, std::move(state)));  // it may still be the current one
                return;
            }
        _stateLookup.push_back({type, name, std::move(state)});
    }

private:
    struct Entry {
        std::type_index type;
        std::string_view name;
        std::unique_ptr<T> state;
    };
    std::vector<Entry> _stateLookup;
    std::vector<std::unique_ptr<T>> _replaced;
    T* _currentState = nullptr;
};
