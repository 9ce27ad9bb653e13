#pragma once
#include "model/Dictionaries.h"
#include "model/StaticData.h"
#include "model/StaticDataReference.h"

/// What all altars share. There is one.
struct AllianceStatueGlobalsData : StaticData {
    RECORD(AllianceStatueGlobalsData, StaticData)
    StatCurveDataReference _statueUpgradeCosts;  // experience that completes each level
    IntIntDictionary _allianceLevelTotalAvailableStatues;
    std::vector<AllianceStatueDataReference> _altarFunctionDataList;
    int _allianceRaidSimmingAllianceLevelRequirement = 0;
    int _maxStatueXPContributionPerDay = 0;  // of one member, over all altars
};
