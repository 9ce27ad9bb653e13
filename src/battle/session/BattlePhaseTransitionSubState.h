#pragma once
#include "battle/session/BattleSubState.h"

struct BattleStartParameters;

/// Leads from the end of a generated dungeon's phase to the loading of the next, within its own entry.
class BattlePhaseTransitionSubState final : public BattleSubState {
public:
    std::shared_ptr<BattleStartParameters> NextPhaseBattleParams;

    void Enter() override;

private:
    void CleanUp();
    void LoadNextBattle();
};
