#include "battle_hud/input/BattleInputManager.h"

FIELDS(BattleInputManager)

void BattleInputManager::OnBattleStart(Camera* camera) { Initialize(camera); }

void BattleInputManager::OnBattleEnd() {
    Unitialize();
    MultiSelectedSquads.clear();
}
