/*
 * A timed state that refuses every interruption, so that getting up runs its course.
 */
#pragma once
#include "combat/movement/UnitState.h"

/// Gets up again.
class ReviveState final : public UnitState {
public:
    void Enter() override;
    void Update() override;
    void Exit() override;
    bool CanBeInterrupted(InterruptSource) const override { return false; }

private:
    // A moment on the battle clock, not a length.
    float _exitTime = 0;
};
