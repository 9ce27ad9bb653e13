#pragma once
#include "combat/movement/UnitState.h"

struct WaitCommand;

/// Waits, for a time or until something else comes up.
class IdleState final : public UnitState {
public:
    void EnterIdleState(std::shared_ptr<WaitCommand> command);

    void Update() override;
    void Exit() override;
    bool CanBeInterrupted(InterruptSource source) const override;

private:
    std::optional<float> _exitTime;
    std::shared_ptr<WaitCommand> _command;
};
