/*
 * Lists the fields of one energy and of the dictionary holding them.
 */
#include "model/account/UserEnergyInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserEnergy, EnergyData, LastRefreshTime, LastPaidRefreshTime, LastFreeEnergyTime, TotalPaidRefreshes, EnergyAmount)
FIELDS(UserEnergyInfo, UserEnergies)
