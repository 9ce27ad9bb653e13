#pragma once
#include "combat/movement/UnitState.h"

/// A unit's nine states. It begins in none.
class UnitStateMachine : public StateMachine<UnitState> {
public:
    explicit UnitStateMachine(Unit* unit);

    /// Nothing while it is in another state.
    template <class S> S* Current() const {
        UnitState* state = CurrentState();
        return state && typeid(*state) == typeid(S) ? static_cast<S*>(state) : nullptr;
    }
    /// False without a state.
    bool CanBeInterrupted(InterruptSource source) const { return CurrentState() && CurrentState()->CanBeInterrupted(source); }
    /// Back to asking the strategy driver what to do.
    void ChangeToSearching();

protected:
    void Register(std::type_index type, std::string_view name, std::unique_ptr<UnitState> state) override;

private:
    Unit* _unit;
};
