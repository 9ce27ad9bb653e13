/*
 * Names the fields of the per-stat counters and of the tracker that holds them.
 */
#include "combat/rules/UnitDataTracker.h"

FIELDS(StatData, Added, Removed, AddedSpecial, RemovedSpecial, BestAdded, BestRemoved, OverRemoved, OverAdded, OverRemovedCount)
FIELDS(UnitDataTracker, TrackedDealtStats, TrackedReceivedStats, NumDeaths, NumResurrects, NumFramesUndead)
