/*
 * Keeps the settings of the clone tower in one record: its battles, base buffs, floors and blitz
 * cost.
 */
#pragma once
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"

/// The clone tower. There is one.
struct EvilCloneTowerGlobalsData : StaticData {
    RECORD(EvilCloneTowerGlobalsData, StaticData)
    std::vector<BattleDataReference> _evilCloneTowerBattles;
    std::vector<BuffDataReference> _baseBuffs;
    std::vector<BuffDataReference> _baseEnemyBuffs;
    // GetFloorData takes 1 off the floor number to index this list, so its order is the order of
    // the floors.
    std::vector<CloneTowerFloorDataReference> _floorData;  // from floor 1
    CostData _blitzCost;
};
