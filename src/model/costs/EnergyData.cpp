/*
 * Registers the fields of energies and of energy lists. The flag that allows paid refills is
 * registered a second time under another name.
 */
#include "model/costs/EnergyData.h"

FIELDS(EnergyData, _iconAsset, _name, _description, _refreshRate, _refreshAmount, _maxEnergyPerLevel, _paidRefreshCosts,
       _paidRefreshAllowed, _paidRefreshAmount, _freeEnergyRate, _freeEnergyAmount, _hideInInventory, _hideInRewards,
       _hideIconInCostDisplay, _overrideDisplayCost)
NOT_IN_JSON(EnergyData, _hideInInventory, _hideInRewards, _hideIconInCostDisplay, _overrideDisplayCost)
REPEATED_IN_JSON(EnergyData, PaidRefreshAvailable, _paidRefreshAllowed)
FIELDS(EnergyDataList, list)
