/*
 * Lists the four members of a clone tower floor for FIELDS.
 */
#include "model/modes/CloneTowerFloorData.h"

FIELDS(CloneTowerFloorData, _battleData, _enemySquads, _loot, _additionalEnemyBuffs)
