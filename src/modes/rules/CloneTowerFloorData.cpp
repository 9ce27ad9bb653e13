/*
 * Names the tower floor's data members for the FIELDS macro.
 */
#include "modes/rules/CloneTowerFloorData.h"

FIELDS(CloneTowerFloorData, _battleData, _enemySquads, _loot, _additionalEnemyBuffs)
