#pragma once
#include "model/stats/StatType.h"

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

    // Special is what a unit did by its active ability or through those it summoned, and what these suffered.
    void TrackStatDealt(StatType stat, int statDelta, bool special);
    /// `rawValue`: what it would have been without the stat's limits.
    void TrackStatRecieved(StatType stat, int statDelta, int rawValue, bool special);

    int GetDamageAmountDealt(StatType stat) const;
    int GetDamageAmountDealt(StatType stat, bool special) const;
    int GetBestDamageAmountDealt(StatType stat) const;
    int GetHealingAmountDealt(StatType stat) const;
    int GetHealingAmountDealt(StatType stat, bool special) const;
    int GetBestHealingAmountDealt(StatType stat) const;
    int GetDamageAmountRecieved(StatType stat) const;
    int GetDamageAmountRecieved(StatType stat, bool special) const;
    int GetBestDamageAmountRecieved(StatType stat) const;
    int GetOverDamageAmountRecieved(StatType stat, int* numTimes = nullptr) const;
    int GetHealingAmountRecieved(StatType stat) const;
    int GetHealingAmountRecieved(StatType stat, bool special) const;
    int GetBestHealingAmountRecieved(StatType stat) const;
    int GetOverHealingAmountRecieved(StatType stat) const;
};
