#pragma once
#include "services/StateMachine.h"

class Unit;
class UnitManager;
class UnitStateMachine;

/// Who wants a unit to stop what it does.
enum class InterruptSource { Other, Stun, PlayerInput, selfAI, PlayerInputHighPri };

/// One of the things that a unit can be busy with. Each unit has one object of each kind.
class UnitState : public State {
public:
    UnitState();
    void Init(Unit* unit, UnitStateMachine* stateMachine);

    void Enter() override {}
    void Update() override {}
    void Exit() override {}
    /// The machine doesn't ask: whoever wants the change does.
    virtual bool CanBeInterrupted(InterruptSource source) const = 0;

protected:
    Unit* _unit = nullptr;
    UnitStateMachine* _stateMachine = nullptr;
    UnitManager* _unitManager = nullptr;
};
