#pragma once
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"

ENUM(ExpeditionUpgradeType, Level, MaxSlots)

/// What all expeditions share. There is one.
struct ExpeditionGlobalsData : StaticData {
    RECORD(ExpeditionGlobalsData, StaticData)
    int _defaultMaxExpeditions = 1;
    int _speedUpPricePerHour = 25;
    StatCurveDataReference _maxUpgradeLevels;      // slot levels that an account level allows
    std::vector<int> _additionalSlotUnlockLevels;  // by slot
    CostCollection _additionalSlotCosts;           // the first is that of the second slot
    std::vector<ExpeditionSlotDataReference> _expeditionSlots;
    std::vector<int> _durationPerUpgrade;  // seconds; these two by slot level, from 0
    CostCollection _slotUpgradeCosts;

    int MaxExpeditionSlots() const { return int(_additionalSlotCosts._costs.size()); }
    int MaxSlotUpgrades() const { return int(_slotUpgradeCosts._costs.size()); }
};
