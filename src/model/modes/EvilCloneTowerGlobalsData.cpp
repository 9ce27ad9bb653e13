/*
 * Lists the five members of the clone tower's globals for FIELDS.
 */
#include "model/modes/EvilCloneTowerGlobalsData.h"

FIELDS(EvilCloneTowerGlobalsData, _evilCloneTowerBattles, _baseBuffs, _baseEnemyBuffs, _floorData, _blitzCost)
