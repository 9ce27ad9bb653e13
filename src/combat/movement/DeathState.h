#pragma once
#include "combat/movement/UnitState.h"

/// Lies dead. The player's characters stay; other bodies go after a while.
class DeathState final : public UnitState {
public:
    void Enter() override;
    void Update() override;
    bool CanBeInterrupted(InterruptSource) const override { return !_destroyTime; }

private:
    std::optional<float> _destroyTime;
};
