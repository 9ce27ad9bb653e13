/*
 * Checks when challenges are open, how many attempts energy pays for, and which battles of a
 * challenge are unlocked. Opening times depend on the stopped clock and the scheduled days,
 * attempts on the account's energy, and unlocking on the battle progress that Win records. The
 * challenges share battles on purpose, which matters when looking up the challenge of a battle.
 */
#include "model/modes/ChallengeUtility.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/battle/BattleData.h"
#include "model/modes/ChallengeData.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"GlobalsData": "globals"}, {"StatCurveData": "most", "_values": {"1": 100}},
    {"EnergyData": "keys", "_refreshRate": 1000000, "_refreshAmount": 1, "_maxEnergyPerLevel": "most"},
    {"BattleData": "a", "_cost": {"_energy": "keys", "_amount": 10}}, {"BattleData": "b"}, {"BattleData": "c"}, {"BattleData": "stray"},
    {"ChallengeData": "trial", "_battles": ["a", "b", "c"], "_scheduledDays": ["Sunday", "Wednesday"]},
    {"ChallengeData": "copy", "_battles": ["c"]},
    {"ChallengeData": "daily", "_battles": ["a"], "_scheduledDays": ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"]}
])";

struct ChallengeUtilityTest : RulesTest {
    ChallengeUtilityTest()
        : RulesTest(WORLD) {}
    void Win(const char* battle) { account.AccountBattleProgress.Edit()[battle].Progress = BattleProgressState::Star1; }

    UserAccount account;
};

TEST_F(ChallengeUtilityTest, OpenForWholeDays) {
    constexpr double HOUR = 3600, MONDAY = 1'609'718'400;  // 4 January 2021, 00:00
    // An open challenge reports the time to the next midnight, a closed one the time to its next
    // day. Monday 18:00 is 30 hours before Wednesday; Thursday 00:00 is already closed and 72
    // hours before Sunday. "daily" still counts to midnight although the next day is open too, and
    // "copy", without days, gives 0.
    struct {
        const char* challenge;
        double hours;
        bool isOpen;
        double until;
    } table[] = {
        {"trial", 18, false, 30}, {"trial", 66, true, 6}, {"trial", 48, true, 24}, {"trial", 72, false, 72},
        {"copy", 18, false, 0},   {"daily", 1, true, 23}, {"trial", -1, true, 1},
    };
    for (auto& row : table) {
        Clock::Stop(MONDAY + row.hours * HOUR);
        double until = -1;
        EXPECT_EQ(ChallengeUtility::IsChallengeAvailable(Get<ChallengeData>(row.challenge), &until), row.isOpen) << row.hours;
        EXPECT_EQ(until, row.until * HOUR) << row.challenge << " " << row.hours;
    }
}

TEST_F(ChallengeUtilityTest, EnergyGivesAttempts) {
    auto& energy = account.Energies.Edit().UserEnergies["keys"];
    energy.EnergyData = "keys";
    // Refreshed just now and with a long refresh interval, the energy stays as set below. At 10
    // per battle, 25 pays for 2 attempts and 9 for none.
    energy.LastRefreshTime = Clock::Now();
    for (auto [amount, attempts] : {std::pair(25, 2), {9, 0}, {10, 1}}) {
        energy.EnergyAmount = amount;
        EXPECT_EQ(ChallengeUtility::AttemptsRemaining(Get<ChallengeData>("daily"), account), attempts);
    }
    EXPECT_EQ(ChallengeUtility::AttemptsRemaining(Get<ChallengeData>("copy"), account), 0)
        << "closed: its battle isn't even asked";
}

TEST_F(ChallengeUtilityTest, BattlesOpenInOrder) {
    auto open = [&] {
        std::string open;
        for (const char* id : {"a", "b", "c", "stray"})
            if (!ChallengeUtility::IsChallengeBattleLocked(account, Get<BattleData>(id)))
                open += id;
        return open;
    };
    // With c won but not a, the highest stays a, since b is still locked between them. Winning a
    // unlocks b, and the highest moves on to c although b isn't won.
    auto highest = [&] { return ChallengeUtility::GetHighestAvailableBattle(account, Get<ChallengeData>("trial"))->_guid; };
    EXPECT_EQ(open(), "a");
    EXPECT_EQ(highest(), "a");
    Win("c");
    EXPECT_EQ(open(), "ac") << "what is won stays open";
    EXPECT_EQ(highest(), "a");
    Win("a");
    EXPECT_EQ(open(), "abc");
    EXPECT_EQ(highest(), "c");
    // "copy" lists c as well, but "trial" is the one returned.
    EXPECT_EQ(ChallengeUtility::GetChallengeForBattle(Get<BattleData>("c"))->_guid, "trial");
    EXPECT_EQ(ChallengeUtility::GetChallengeForBattle(Get<BattleData>("stray")), nullptr);
}
