/*
 * Lists the fields of a fighting strategy and of its weighted entries, with QLV.Units as JSON
 * namespace. The names are those of the members, odd spellings included.
 */
#include "model/units/AIStrategyData.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(AIStrategyEntry, _action, _additionalConditions, _weight)
FIELDS(AIStrategyData, _strategies, _cycleAbilities, _updateSquadFocusOnTick, _usingLeaderAbilityClearsCurrentFocus,
       _enemyTargetingPriority, _allyTargetingPriority, _maxDistanceFromSquadLeader, _attackFocusStrategy, _moveFocusStrategy,
       _copySquadLeaderAttackFocus, _doNotEngageUntilMainTankHasThreat, _allowAttackingOutsideOfTetherRaidus, _displayName,
       _tacticForSquadMovement)
