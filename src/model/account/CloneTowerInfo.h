/*
 * Holds a player's state in the clone tower: the floors with their enemy squads and results, and
 * what is left of the tracked characters.
 */
#pragma once
#include "model/net/BattleResult.h"
#include "model/units/UnitDataList.h"

struct CloneTowerBattleInfo {
    RECORD(CloneTowerBattleInfo)
    int FloorNumber = 0;
    std::vector<UnitDataList> EnemySquads;
    // The leading :: is needed because the member bears the name of its type.
    Shared<::BattleResult> BattleResult;
};

/// What is left of a character between two floors.
struct PersistentCharacterInfo {
    RECORD(PersistentCharacterInfo)
    std::string UnitDataId;
    int Health = 0;
    // A new entry counts as dead, with no health, until it is filled in.
    bool IsAlive = false;
};

struct CloneTowerInfo {
    RECORD(CloneTowerInfo)
    double LastCloneTowerRefresh = 0;
    int CheckpointLevel = 1;
    std::vector<Shared<CloneTowerBattleInfo>> FloorBattles;
    OrderedMap<std::string, PersistentCharacterInfo> TrackedCharacters;
};
