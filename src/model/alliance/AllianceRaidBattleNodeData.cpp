/*
 * Lists the fields of a raid's battle node and of the modifiers that clearing other nodes switches
 * in it.
 */
#include "model/alliance/AllianceRaidBattleNodeData.h"

FIELDS(AllianceRaidBattleEncounterModifier, _unlockNode, _modifierType, _encounterParameter, _uiName)
FIELDS(AllianceRaidBattleNodeData, _name, _description, _battle, _nodeType, _encounterModifiers, _totalStars, _nodeId,
       _enterNodes, _exitNodes, _showEnemyUnit, _enemyUnitScaleMultiplier, _completionReward, _battleModifiersText)
