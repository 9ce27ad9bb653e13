#pragma once
#include "engine/base/Fields.h"

/// An energy as it was at its last refresh. What it is now, its rules work out.
struct UserEnergy {
    RECORD(UserEnergy)
    std::string EnergyData;
    double LastRefreshTime = 0;
    double LastPaidRefreshTime = 0;
    double LastFreeEnergyTime = 0;
    int TotalPaidRefreshes = 0;
    int EnergyAmount = 0;
};
DICTIONARY(StringUserEnergyDictionary, std::string, UserEnergy)

struct UserEnergyInfo {
    RECORD(UserEnergyInfo)
    StringUserEnergyDictionary UserEnergies;
};
