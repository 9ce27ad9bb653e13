/*
 * Checks how energy grows back with time, when it is full, when a free or paid refill is due, and
 * whether an account can pay a price. The fixture stops the clock at NOW, and the tests place the
 * stored times relative to it, so every expected time can be compared exactly. The kinds of energy
 * come from WORLD: stamina has all the settings, while flood has neither a free rate nor refill
 * costs and shows what happens without them.
 */
#include "model/costs/EnergyUtils.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/FeatureUnlockData.h"
#include "tests/model/RulesTest.h"

// Stamina gains 2 every 300 seconds and may be refilled for free every 14400 seconds, which is 4
// hours. Flood gains so much each second that a plain int product overflows.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_hardCurrency": "gems"}, {"CurrencyData": "gems"}, {"CurrencyData": "gold"},
    {"FeatureUnlockData": "refills"}, {"FeatureUnlockGlobalsData": "features", "_energyRefresh": "refills"},
    {"StatCurveData": "most", "_values": {"1": 20, "10": 50}},
    {"EnergyData": "stamina", "_refreshRate": 300, "_refreshAmount": 2, "_maxEnergyPerLevel": "most", "_freeEnergyRate": 14400,
     "_paidRefreshCosts": [{"_currency": "gems", "_amount": 50}, {"_currency": "gems", "_amount": 100}, {"_currency": "gems", "_amount": 200}]},
    {"EnergyData": "flood", "_refreshRate": 1, "_refreshAmount": 2000000, "_maxEnergyPerLevel": "most"},
    {"CraftItemData": "wood"}, {"LootBoxData": "chest"}
])";

struct EnergyUtilsTest : RulesTest {
    static constexpr double NOW = 1'709'629'200;  // 5 March 2024, 09:00

    EnergyUtilsTest()
        : RulesTest(WORLD) {
        Clock::Stop(NOW);
        // Level 12 lies past the entry for level 10 in the table of maxima, so the limit is 50 in
        // all the tests.
        account.AccountProgress.Edit().AccountLevel = 12;
        energy.EnergyData = "stamina";
    }

    UserAccount account;
    UserEnergy energy;
};

TEST_F(EnergyUtilsTest, ComesBackWithTime) {
    // After 1000 seconds three ticks have passed: 40 + 3 * 2 = 46, and the last tick was at 900.
    // Growth stops at 50, but a stored 55 is kept. A refresh time in the future adds nothing.
    // Flood would gain 1100 * 2000000, more than an int holds, and must still end at 50.
    struct {
        const char* kind;
        int stored;
        double since;
        int amount;
        double lastTick;  // since the refresh
    } table[] = {
        {"stamina", 40, 1000, 46, 900}, {"stamina", 40, 299, 40, 0},       {"stamina", 40, 300, 42, 300},
        {"stamina", 45, 1000, 50, 900}, {"stamina", 55, 1e6, 55, 999'900}, {"stamina", 3, -1, 3, 0},
        {"flood", 1, 1100, 50, 1100},   {"stamina", -5, 0, -5, 0},
    };
    for (auto& row : table) {
        energy.EnergyData = row.kind;
        energy.EnergyAmount = row.stored;
        energy.LastRefreshTime = NOW - row.since;
        double lastTick = 0;
        EXPECT_EQ(EnergyUtils::GetEnergyAmountSimulated(energy, account, manager, &lastTick), row.amount)
            << row.stored << ' ' << row.since;
        EXPECT_EQ(lastTick, energy.LastRefreshTime + row.lastTick) << row.since;
    }
}

TEST_F(EnergyUtilsTest, SaysWhenItIsFull) {
    energy.LastRefreshTime = NOW - 100;
    // From 47, two ticks are needed to reach 50: 600 seconds after a refresh 100 seconds ago is
    // NOW + 500. Exactly full answers with the refresh time itself, above the limit with the
    // present.
    for (auto [stored, full] : {std::pair(47, NOW + 500), {50, NOW - 100}, {51, NOW}, {49, NOW + 200}}) {
        energy.EnergyAmount = stored;
        EXPECT_EQ(EnergyUtils::FullEnergyTime(energy, account), full) << stored;
    }
    EXPECT_EQ(EnergyUtils::NextRefreshTime(energy), NOW + 200);
    energy.LastRefreshTime = NOW - 600;
    EXPECT_EQ(EnergyUtils::NextRefreshTime(energy), NOW) << "on the border itself";
}

TEST_F(EnergyUtilsTest, OneOfALostKindStaysAsItIs) {
    energy.EnergyData = "lost";
    energy.EnergyAmount = 7;
    energy.LastRefreshTime = NOW - 1000;
    // Without a record there is no rate or limit to reckon with, so the stored 7 stands and counts
    // as full now. The failed lookup is reported with the id.
    EXPECT_EQ(EnergyUtils::GetEnergyAmountSimulated(energy, account, manager), 7);
    EXPECT_EQ(EnergyUtils::FullEnergyTime(energy, account), NOW);
    EXPECT_TRUE(TookError("lost"));
}

TEST_F(EnergyUtilsTest, FreeEnergyNeedsTheFeatureAndTheTime) {
    // Exactly one full period has passed, which is enough; a second less, as tested further down,
    // is not. The feature is found through the _energyRefresh entry of the features record.
    energy.LastFreeEnergyTime = NOW - 14400;
    EXPECT_FALSE(EnergyUtils::FreeEnergyAvailable(energy, &account));
    account.FeatureUnlocks.Edit()["refills"] = true;
    EXPECT_TRUE(EnergyUtils::FreeEnergyAvailable(energy, &account));
    EXPECT_FALSE(EnergyUtils::FreeEnergyAvailable(energy, nullptr));
    energy.LastFreeEnergyTime += 1;
    EXPECT_FALSE(EnergyUtils::FreeEnergyAvailable(energy, &account));
    EXPECT_EQ(EnergyUtils::NextFreeEnergyTime(energy), NOW + 1);
    // A kind without a free rate is never due, even with the feature unlocked, and its next time
    // is 0.
    energy.EnergyData = "flood";
    EXPECT_FALSE(EnergyUtils::FreeEnergyAvailable(energy, &account));
    EXPECT_EQ(EnergyUtils::NextFreeEnergyTime(energy), 0);
}

TEST_F(EnergyUtilsTest, RefillsCostMoreUntilMidnight) {
    constexpr double MIDNIGHT = NOW - 9 * 3600;
    // The count of refills picks the price and stays at the last one: 4 refills cost 200, as the
    // list has three prices. A refill at midnight still counts as today's; one second earlier the
    // count starts again at 50.
    for (auto [bought, last, price] : {std::tuple(0, NOW, 50), {1, NOW, 100}, {4, MIDNIGHT, 200}, {4, MIDNIGHT - 1, 50}}) {
        energy.TotalPaidRefreshes = bought;
        energy.LastPaidRefreshTime = last;
        EXPECT_EQ(EnergyUtils::GetPaidRefreshCost(energy)._amount, price) << bought;
    }
    energy.EnergyData = "flood";
    // Without a price list the refill costs 0 of the hard currency that the globals name.
    CostData free = EnergyUtils::GetPaidRefreshCost(energy);
    EXPECT_EQ(free._amount, 0);
    EXPECT_EQ(free.Data(), Get<CurrencyData>("gems"));
}

TEST_F(EnergyUtilsTest, WhatThePlayerCanPay) {
    account.Currencies.Edit().Items["gold"] = 50;
    account.CraftItems.Edit().Items["wood"] = 3;
    energy.EnergyAmount = 5;
    // Three ticks in 900 seconds make 5 + 3 * 2 = 11, so a price in stamina is held against the
    // grown amount, not the stored one.
    energy.LastRefreshTime = NOW - 900;
    account.Energies.Edit().UserEnergies["stamina"] = std::move(energy);
    // A price of 0 passes without a look at the stock, so the 50 gold is reported as 0. A loot box
    // passes as well, with 0 owned.
    struct {
        const char* item;
        int amount;
        bool can;
        int owned;
    } table[] = {
        {"gold", 50, true, 50}, {"gold", 51, false, 50},   {"gold", 0, true, 0},
        {"gems", 1, false, 0},  {"stamina", 11, true, 11}, {"stamina", 12, false, 11},
        {"flood", 1, false, 0}, {"wood", 4, false, 3},     {"chest", 5, true, 0},
    };
    for (auto& row : table) {
        CostData price(dynamic_cast<IItemData*>(manager.Find(row.item, "StaticData")), row.amount);
        // Starts at a value no row expects, so a call that leaves it unwritten fails the test.
        int owned = -1;
        EXPECT_EQ(CostUtility::CanAfford(account, price, &owned), row.can) << row.item << row.amount;
        EXPECT_EQ(owned, row.owned) << row.item << row.amount;
        // An alliance price fails for a single player unless it is 0; this applies to the loot box
        // too.
        price._isAllianceCost = true;
        EXPECT_EQ(CostUtility::CanAfford(account, price), row.amount == 0) << "the alliance pays";
    }
    CostData lost;
    lost._currency._guid = "lost";
    lost._amount = 1;
    EXPECT_FALSE(CostUtility::CanAfford(account, lost)) << "a price without its record isn't free";
}
