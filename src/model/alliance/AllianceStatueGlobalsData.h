#pragma once
#include "model/data/Dictionaries.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

/// What all altars share. There is one.
struct AllianceStatueGlobalsData : StaticData {
    RECORD(AllianceStatueGlobalsData, StaticData)
    StatCurveDataReference _statueUpgradeCosts;  // experience that completes each level
    IntIntDictionary _allianceLevelTotalAvailableStatues;
    std::vector<AllianceStatueDataReference> _altarFunctionDataList;
    int _allianceRaidSimmingAllianceLevelRequirement = 0;
    int _maxStatueXPContributionPerDay = 0;  // of one member, over all altars
};
