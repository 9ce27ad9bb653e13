#pragma once
#include "model/costs/CostData.h"

struct EnergyData;
struct UserAccount;
struct UserEnergy;
class StaticDataManager;

/// What an energy is by now, when it fills up, and what a refill costs. Times are in seconds since 1970.
struct EnergyUtils {
    static int MaxEnergy(const UserEnergy& energy, const UserAccount& account);
    /// `lastTickTime`: when it last grew.
    static int GetEnergyAmountSimulated(const UserEnergy& energy, const UserAccount& account,
                                        const StaticDataManager& dataManager, double* lastTickTime = nullptr);
    static double FullEnergyTime(const UserEnergy& energy, const UserAccount& account);
    static double NextRefreshTime(const UserEnergy& energy);

    // 0 for an energy that is never free.
    static double LastFreeEnergyTime(const UserEnergy& energy);
    static double NextFreeEnergyTime(const UserEnergy& energy);
    static bool FreeEnergyAvailable(const UserEnergy& energy, const UserAccount* account);

    static int GetPaidRefreshIndex(const UserEnergy& energy, const EnergyData& energyData);
    static CostData GetPaidRefreshCost(const UserEnergy& energy);
};
