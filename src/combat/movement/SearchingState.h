#pragma once
#include "combat/movement/UnitState.h"

struct AbilityCommand;

/// Between two deeds: asks the strategy driver for the next command, and hands it to the state that carries it out.
class SearchingState final : public UnitState {
public:
    void Update() override;
    bool CanBeInterrupted(InterruptSource) const override { return true; }

private:
    void UpdateRotation();
    void StartCast(const std::shared_ptr<AbilityCommand>& command);
    bool IsAbilityCommandStillValid(const AbilityCommand& command) const;
};
