#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/server/GameServerTest.h"

struct LeaderboardsTest : GameServerTest {
    LeaderboardsTest()
        : GameServerTest(R"([
            {"LeaderboardData": "run"}, {"LeaderboardData": "run-1", "_cycleType": "Weekly", "_rewardCycleType": "Weekly"},
            {"LeaderboardData": "feast", "_rewardCycleType": "NeverReset"}])") {}
};

TEST_F(LeaderboardsTest, CyclesThatPayNoMoreAreForgotten) {
    const DateTime today = UnixTimeUtility::Today();  // a Monday
    for (const LeaderboardData* board : AllRecords<LeaderboardData>())
        for (int daysAgo : {0, 1, 2, 8, 40})
            Server.Boards.Put(*board, today.AddDays(-daysAgo), "me", 5, BattleResult());
    Server.Boards.ForgetPaidCycles();
    auto known = [&](const char* board) {
        std::string days;
        for (int daysAgo : {0, 1, 2, 8, 40})
            if (!Server.Boards.Ranking(*Records().Get<LeaderboardData>(board), today.AddDays(-daysAgo)).empty())
                days += std::to_string(daysAgo) + " ";
        return days;
    };
    EXPECT_EQ(known("run"), "0 1 ");
    EXPECT_EQ(known("run-1"), "0 1 2 ");
    EXPECT_EQ(known("feast"), "0 1 2 8 40 ");
}
