#pragma once
#include "model/StatType.h"

/// What happened to one stat.
struct StatData {
    VALUE(StatData)
    int Added = 0;
    int Removed = 0;
    int AddedSpecial = 0;
    int RemovedSpecial = 0;
    int BestAdded = 0;
    int BestRemoved = 0;
    int OverRemoved = 0;
    int OverAdded = 0;
    int OverRemovedCount = 0;
};
DICTIONARY(StatTypeStatDataDictionary, StatType, StatData)

/// What a unit did and suffered in a battle.
struct UnitDataTracker {
    RECORD(UnitDataTracker)
    StatTypeStatDataDictionary TrackedDealtStats;
    StatTypeStatDataDictionary TrackedReceivedStats;
    int NumDeaths = 0;
    int NumResurrects = 0;
    int NumFramesUndead = 0;
};
