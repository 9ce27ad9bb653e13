#pragma once
#include "combat/movement/UnitState.h"

/// Plays its part in a scene, and does nothing else.
class CinematicState final : public UnitState {
public:
    /// Without a duration it lasts until somebody changes the state.
    void EnterCinematicState(std::optional<float> duration, std::string trigger);

    void Enter() override;
    void Update() override;
    bool CanBeInterrupted(InterruptSource) const override { return false; }

private:
    std::optional<float> _exitTime;
    std::string _animationTrigger;
};
