/*
 * Lists the fields of the clone tower's state, its floors and the characters tracked between them.
 */
#include "model/account/CloneTowerInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(CloneTowerBattleInfo, FloorNumber, EnemySquads, BattleResult)
FIELDS(PersistentCharacterInfo, UnitDataId, Health, IsAlive)
FIELDS(CloneTowerInfo, LastCloneTowerRefresh, CheckpointLevel, FloorBattles, TrackedCharacters)
