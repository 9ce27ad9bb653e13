#include "battle_hud/input/BattleInputManager.h"

FIELDS(BattleInputManager)
