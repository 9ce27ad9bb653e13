/*
 * Lists the eight data members of the expedition globals for FIELDS.
 */
#include "model/modes/ExpeditionGlobalsData.h"

FIELDS(ExpeditionGlobalsData, _defaultMaxExpeditions, _speedUpPricePerHour, _maxUpgradeLevels, _additionalSlotUnlockLevels,
       _additionalSlotCosts, _expeditionSlots, _durationPerUpgrade, _slotUpgradeCosts)
