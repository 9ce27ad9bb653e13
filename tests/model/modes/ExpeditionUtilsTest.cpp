/*
 * Checks the expedition rules on running time, finishing price, slot purchase, level cap and
 * reward kind against one small JSON world. The fixture loads that world through RulesTest and
 * stops the clock, so a test only fills in an Expedition or the account and compares results.
 * Expedition levels and slot numbers count from zero and pick entries out of the lists in WORLD,
 * so reordering a list there shifts the expected numbers below.
 */
#include "model/modes/ExpeditionUtils.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/UserAccount.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "model/modes/ExpeditionSlotData.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"StatCurveData": "levels", "_values": {"1": 2, "10": 3, "30": 9}},
    {"LootBoxData": "shards", "_lootTables": [[{"_lootType": "CharacterShards", "_amount": 5}]]},
    {"LootBoxData": "experience", "_lootTables": [[{"_lootType": "CharacterXP", "_amount": 50}]]},
    {"ExpeditionSlotData": "slot", "_rewardsPerUpgrade": ["shards", "experience"]},
    {"ExpeditionGlobalsData": "globals", "_maxUpgradeLevels": "levels", "_durationPerUpgrade": [1800, 5400, 3601, 0, 0, 0],
     "_additionalSlotUnlockLevels": [0, 0, 8, 9], "_additionalSlotCosts": [{"_amount": 100}, {"_amount": 200}],
     "_slotUpgradeCosts": [{"_amount": 1}, {"_amount": 2}, {"_amount": 3}, {"_amount": 4}]}
])";

struct ExpeditionUtilsTest : RulesTest {
    ExpeditionUtilsTest()
        : RulesTest(WORLD) {
        // Remaining times are compared to the second, so time must stand still while a test runs.
        Clock::Stop(NOW);
    }

    static constexpr double NOW = 1'800'000'000;
    UserAccount account;
};

TEST_F(ExpeditionUtilsTest, TheClockEndsThem) {
    using enum ExpeditionState;
    // Level 0 lasts 1800 seconds. A run begun exactly that long ago is still InProgress with 0
    // left, and a millisecond more makes it ReadyToCollect. Halves go to the even second: 1.5 left
    // shows as 2, 0.5 as 0. An Available expedition reports the full duration whatever its start
    // time.
    struct {
        ExpeditionState stored;
        double started;
        ExpeditionState state;
        int remaining;
    } table[] = {
        {Available, NOW - 1e6, Available, 1800},         {InProgress, NOW - 1800, InProgress, 0},
        {InProgress, NOW - 1800.001, ReadyToCollect, 0}, {ReadyToCollect, NOW, ReadyToCollect, 1800},
        {InProgress, NOW - 1798.5, InProgress, 2},       {InProgress, NOW - 1799.5, InProgress, 0},
    };
    for (auto& row : table) {
        Expedition expedition;
        expedition.State = row.stored;
        expedition.StartTime = row.started;
        EXPECT_EQ(ExpeditionUtils::GetSimulatedState(expedition, account), row.state) << row.started - NOW;
        EXPECT_EQ(ExpeditionUtils::TimeRemaining(expedition, account), row.remaining) << row.started - NOW;
    }
}

TEST_F(ExpeditionUtilsTest, PriceOfFinishingNow) {
    // The prices fit 25 per hour, halves going to the even number: 1800 seconds make 12.5 and cost
    // 12, 5400 make 37.5 and cost 38.
    for (auto [level, price] : {std::pair(0, 12), {1, 38}, {2, 25}, {3, 0}}) {
        Expedition expedition;
        expedition.Level = level;
        EXPECT_EQ(ExpeditionUtils::SpeedUpCost(expedition, account), price) << level;
    }
    Expedition beyond;
    // _durationPerUpgrade has six entries, so level 5 is the last it can serve.
    beyond.Level = 6;
    EXPECT_THROW(ExpeditionUtils::SpeedUpCost(beyond, account), std::out_of_range);
}

TEST_F(ExpeditionUtilsTest, SlotsAreBoughtInOrder) {
    using enum ExpeditionUtils::SlotState;
    account.ExpeditionInfo.Edit().CurrentMaxExpeditions = 2;
    // Account level is judged before purchase order: at 8 the fourth slot is LevelTooLow although
    // the third is unbought too, and PreviousSlotFirst shows only at 9.
    for (auto [accountLevel, third, fourth] :
         {std::tuple(7, LevelTooLow, LevelTooLow), {8, Buyable, LevelTooLow}, {9, Buyable, PreviousSlotFirst}}) {
        account.AccountProgress.Edit().AccountLevel = accountLevel;
        int unlockLevel = 0;
        EXPECT_EQ(ExpeditionUtils::GetSlotState(account, 2, &unlockLevel), third) << accountLevel;
        EXPECT_EQ(unlockLevel, 8);
        EXPECT_EQ(ExpeditionUtils::GetSlotState(account, 3), fourth) << accountLevel;
    }
    EXPECT_EQ(ExpeditionUtils::GetSlotLockText(account, 2), "");
    EXPECT_EQ(ExpeditionUtils::GetSlotLockText(account, 3), "Purchase previous slot first");
    account.AccountProgress.Edit().AccountLevel = 8;
    EXPECT_EQ(ExpeditionUtils::GetSlotLockText(account, 3), "Unlock at account level 9");
    // Owning two slots selects the second additional cost, not the first.
    EXPECT_EQ(ExpeditionUtils::NextSlotCost(account)._amount, 200);
}

TEST_F(ExpeditionUtilsTest, AccountLevelCapsSlotLevel) {
    // The curve value is a count of levels: 2 at account level 5 makes level 1 the highest. The
    // curve is not the only cap, since at account level 30 it gives 9 and yet level 3 is the
    // maximum. The text must be empty exactly when the slot can still grow.
    struct {
        int accountLevel, level;
        std::string text;
    } table[] = {
        {5, 0, ""},  {5, 1, "Reach account level 10 to increase max level"},
        {10, 1, ""}, {10, 2, "Maximum level reached"},
        {30, 2, ""}, {30, 3, "Maximum level reached"},
    };
    for (auto& row : table) {
        account.AccountProgress.Edit().AccountLevel = row.accountLevel;
        Expedition expedition;
        expedition.Level = row.level;
        EXPECT_EQ(ExpeditionUtils::IsAtMaxLevel(expedition, account), !row.text.empty()) << row.accountLevel << " " << row.level;
        EXPECT_EQ(ExpeditionUtils::GetMaxLevelText(expedition, account), row.text) << row.accountLevel << " " << row.level;
    }
}

TEST_F(ExpeditionUtilsTest, SlotsPayShardsOrExperience) {
    auto* slot = Get<ExpeditionSlotData>("slot");
    Expedition expedition;
    // A slot without an expedition is judged as level 0, whose reward in _rewardsPerUpgrade is the
    // shards box.
    EXPECT_TRUE(ExpeditionUtils::IsShardSlot(slot, nullptr));
    EXPECT_TRUE(ExpeditionUtils::IsShardSlot(slot, &expedition));
    expedition.Level = 1;
    EXPECT_FALSE(ExpeditionUtils::IsShardSlot(slot, &expedition));
}
