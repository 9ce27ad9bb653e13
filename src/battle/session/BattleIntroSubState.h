#pragma once
#include "battle/session/BattleSubState.h"

/// Lets the scene's intro play before the fight.
class BattleIntroSubState final : public BattleSubState {
public:
    void Enter() override;

private:
    void OnCinematicComplete();
};
