/*
 * Registers the fields of the settings shared by all altars; no logic.
 */
#include "model/alliance/AllianceStatueGlobalsData.h"

FIELDS(AllianceStatueGlobalsData, _statueUpgradeCosts, _allianceLevelTotalAvailableStatues, _altarFunctionDataList,
       _allianceRaidSimmingAllianceLevelRequirement, _maxStatueXPContributionPerDay)
