#pragma once
#include "model/data/StaticData.h"
#include "model/units/UnitDataList.h"

/// A floor of the clone tower.
struct CloneTowerFloorData : StaticData {
    RECORD(CloneTowerFloorData, StaticData)
    BattleDataReference _battleData;
    std::vector<UnitDataList> _enemySquads;  // the account's own floors say who is there today
    LootBoxDataReference _loot;
    std::vector<BuffDataReference> _additionalEnemyBuffs;
};
