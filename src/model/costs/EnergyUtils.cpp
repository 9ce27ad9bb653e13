/*
 * Works out energy from a stored amount and a stored time instead of counting it up as time
 * passes. Each answer finds the record, turns the seconds since the stored time into steps, and
 * rounds down for what has happened or up for what comes next. Nothing here writes to the account.
 */
#include "model/costs/EnergyUtils.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "model/time/UnixTimeUtility.h"

/// An energy without a record never grows.
static const EnergyData& DataOf(const UserEnergy& energy, const StaticDataManager& dataManager = Records()) {
    // Static, so that the returned reference stays valid. Its zero rates make StepsSince give 0
    // steps.
    static const EnergyData NONE;
    const EnergyData* data = dataManager.Get<EnergyData>(energy.EnergyData);
    return data ? *data : NONE;
}

/// What has passed since `start`, in steps of `rate` seconds.
static double StepsSince(double start, int rate) { return rate > 0 ? (UnixTimeUtility::Now() - start) / rate : 0; }

static int MaxEnergyOf(const EnergyData& data, const UserAccount& account) {
    const StatCurveData* curve = data._maxEnergyPerLevel;
    return curve ? curve->Evaluate(account.AccountProgress->AccountLevel) : 0;
}

int EnergyUtils::MaxEnergy(const UserEnergy& energy, const UserAccount& account) { return MaxEnergyOf(DataOf(energy), account); }

int EnergyUtils::GetEnergyAmountSimulated(const UserEnergy& energy, const UserAccount& account,
                                          const StaticDataManager& dataManager, double* lastTickTime) {
    // With a rate of 300 seconds and 750 passed, 2 steps count and the last tick lies 600 seconds
    // after the stored time.
    const EnergyData& data = DataOf(energy, dataManager);
    // The clock may be a moment behind the stored time.
    int ticks = std::max(0, ToInt(std::floor(StepsSince(energy.LastRefreshTime, data._refreshRate))));
    if (lastTickTime)
        *lastTickTime = energy.LastRefreshTime + double(data._refreshRate) * ticks;
    int max = MaxEnergyOf(data, account);
    // An amount above the maximum is kept rather than cut down, but it doesn't grow.
    if (energy.EnergyAmount > max)
        return energy.EnergyAmount;
    // The product is taken in 64 bits, as many steps after a long absence could overflow an int
    // before the maximum caps it.
    return int(std::min<int64_t>(max, energy.EnergyAmount + int64_t(ticks) * data._refreshAmount));
}

double EnergyUtils::FullEnergyTime(const UserEnergy& energy, const UserAccount& account) {
    const EnergyData& data = DataOf(energy);
    int64_t missing = int64_t(MaxEnergyOf(data, account)) - energy.EnergyAmount;
    if (missing < 0)
        return UnixTimeUtility::Now();
    // Counts whole steps from the stored time, not from now: 5 missing at 2 a step take 3 steps.
    return energy.LastRefreshTime + double(data._refreshRate) * ToInt(std::ceil(float(missing) / float(data._refreshAmount)));
}

double EnergyUtils::NextRefreshTime(const UserEnergy& energy) {
    const EnergyData& data = DataOf(energy);
    // Exactly on a step, rounding up gives that very moment, not the one after it.
    return energy.LastRefreshTime + data._refreshRate * std::ceil(StepsSince(energy.LastRefreshTime, data._refreshRate));
}

double EnergyUtils::LastFreeEnergyTime(const UserEnergy& energy) {
    int rate = DataOf(energy)._freeEnergyRate;
    // The start of the latest period: 5400 seconds after the stored time, at a rate of 3600, it
    // lies 3600 after it.
    return rate ? energy.LastFreeEnergyTime + rate * std::floor(StepsSince(energy.LastFreeEnergyTime, rate)) : 0;
}

double EnergyUtils::NextFreeEnergyTime(const UserEnergy& energy) {
    int rate = DataOf(energy)._freeEnergyRate;
    return rate ? energy.LastFreeEnergyTime + rate * std::ceil(StepsSince(energy.LastFreeEnergyTime, rate)) : 0;
}

bool EnergyUtils::FreeEnergyAvailable(const UserEnergy& energy, const UserAccount* account) {
    auto* features = Records().Get<FeatureUnlockGlobalsData>();
    // Free energy is there once a whole period has passed since the stored time, since only then
    // does the latest start move beyond it. Missed periods don't add up.
    return account && account->FeatureUnlocks->Get(features->_energyRefresh._guid) && DataOf(energy)._freeEnergyRate &&
           energy.LastFreeEnergyTime < LastFreeEnergyTime(energy);
}

int EnergyUtils::GetPaidRefreshIndex(const UserEnergy& energy, const EnergyData& energyData) {
    bool isToday = UnixTimeUtility::FromUnixTime(energy.LastPaidRefreshTime).Date() >= UnixTimeUtility::Today();
    // The count only matters on the day of the last paid refill; on a later day the index is 0
    // again. With 3 prices, 5 refills give index 2. An empty list gives -1, so GetPaidRefreshCost
    // checks for that first.
    return std::min(isToday ? std::max(energy.TotalPaidRefreshes, 0) : 0, int(energyData._paidRefreshCosts._costs.size()) - 1);
}

CostData EnergyUtils::GetPaidRefreshCost(const UserEnergy& energy) {
    const EnergyData& data = DataOf(energy);
    if (!data._paidRefreshCosts._costs.empty())
        return data._paidRefreshCosts.At(GetPaidRefreshIndex(energy, data));
    // Without prices, the cost is 0 of the hard currency.
    return {Records().Globals()->_hardCurrency, 0};
}
