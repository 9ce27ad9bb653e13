/*
 * Checks that two players get the same dungeon seed within a day, that the seed differs on the
 * next day tried, and that finished and abandoned runs alike pay loot and feed the quest.
 */
#include "model/account/AchievementInfo.h"
#include "model/modes/DailyDungeonUtility.h"
#include "model/net/BattleRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/server/CallerTest.h"

struct DailyDungeonTest : CallerTest {
    int Seed(const std::string& player) {
        auto request = From<BattleStartRequest>(SignIn(player));
        request.BattleData._guid = "crypt";
        return FromJson<BattleStartResponse>(Ask(BATTLE_START, request)).BattleRandomSeed;
    }
};

TEST_F(DailyDungeonTest, EverybodyMeetsTheRoomsThatTheScreenForetoldUntilMidnight) {
    int yesterday = 0;
    for (double day : {0., 1., 2., 99., 5000., 20'000.}) {  // seconds stop fitting into 32 bits in 2038
        Clock::Stop(MONDAY_NOON + day * 86'400);
        const int seed = Seed("me");
        EXPECT_GT(seed, 0) << "or no battle begins";
        EXPECT_EQ(seed, DailyDungeonUtility::SeedOf(UnixTimeUtility::Today()));
        // Eleven hours past noon is 23:00, still the same day.
        Clock::Stop(MONDAY_NOON + day * 86'400 + 11 * 3600);
        EXPECT_EQ(Seed("you"), seed);
        // exchange hands back the seed of the day tried before, 0 at first, and keeps this one.
        EXPECT_NE(std::exchange(yesterday, seed), seed);
    }
}

TEST_F(DailyDungeonTest, QuestsCountARunAndWhoLeavesKeepsWhatFellForHim) {
    const std::string run =
        R"("LeaderboardScore": {0}, "LootDropped": {{"chest": 1}}, "DailyDungeonResult": {{"SelectedBuffs": [{{}}, {{}}], "SkipAheadUsed": 1}})";
    EXPECT_EQ(Fight("crypt", 3, Format(run, 12)), "iron 1");
    EXPECT_EQ(Fight("crypt", 0, Format(run, 7) + R"(, "ForceQuit": true)"), "iron 1");
    // Two runs, a best score of 12, 12 + 7 = 19 in total, 2 + 2 buffs and 1 + 1 skips.
    EXPECT_EQ(Me().AchievementInfo->Achievements.Find("delves")->Progress, (std::vector{2, 12, 19, 4, 2}));
}
