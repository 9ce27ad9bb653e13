#include "battle_setup/arena/ArenaMatchItem.h"
#include "battle_setup/arena/PvpLeaguePopupPanel.h"
#include "battle_setup/leaderboards/BattleHistoryItem.h"
#include "battle_setup/leaderboards/PrizeTierItem.h"
#include "engine/base/Time.h"
#include "model/loot/PrizeTierData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardData.h"
#include "model/pvp/LeaderboardResult.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/content/AdvancedScreenTest.h"

struct LeaderboardRowsTest : AdvancedScreenTest {};

TEST_F(LeaderboardRowsTest, RanksReadAsTheyAreCounted) {
    auto ranks = [](int from, int to) {
        PrizeTierData tier;
        tier._minRank = from;
        tier._maxRank = to;
        return PrizeTierItem::Describe(tier);
    };
    auto share = [](float percentile) {
        PrizeTierData tier;
        tier._rankType = PrizeRankType::Percentile;
        tier._percentileRank = percentile;
        return PrizeTierItem::Describe(tier);
    };
    EXPECT_EQ(ranks(7, 7), "RANK 7");
    EXPECT_EQ(ranks(8000, 10000), "RANK 8000 - 10000");
    EXPECT_EQ(ranks(8001, 10000), "RANK 8001+");
    EXPECT_EQ(share(0.15f), "TOP 15%");
    EXPECT_EQ(share(0.025f), "TOP 2.5%");
}

TEST_F(LeaderboardRowsTest, ARunTellsWhenItWasAndHowLongItTook) {
    BattleHistoryItem& row = Show<BattleHistoryItem>();
    const std::tuple<int, int, const char*, const char*> cases[] = {
        {45, 84, "45m ago", "01:24"}, {60, 60 * 125, "1h 0m ago", "99:00"}, {60 * 25 + 30, 5, "25h 30m ago", "00:05"}};
    for (const auto& [minutesAgo, seconds, ago, time] : cases) {
        auto run = std::make_shared<BattleResult>();
        run->Username = "<b>Owls</b>";
        run->TimeCompleted = UnixTimeUtility::Now() - 60 * minutesAgo;
        run->TimeToCompletion = seconds;
        row.Init(run, nullptr, nullptr);
        EXPECT_EQ(TextAt("_timeSince"), ago);
        EXPECT_EQ(TextAt("_completionTime"), time);
    }
    EXPECT_EQ(TextAt("_userName"), "<b>Owls</b>");
}

TEST_F(LeaderboardRowsTest, ASeasonTellsTheWholeDaysAndHoursThatAreLeft) {
    const double LEFT = 2 * 86'400 + 13.5 * 3600;
    LeaderboardData season;
    season._cycleType = LeaderboardCycleType::EveryXDays;
    season._everyXDays = 7;
    season._startDate = UnixTimeUtility::Now() + LEFT - 7 * 86'400;
    EXPECT_EQ(PvpLeaguePopupPanel::TimeLeft(season), "2D 13H");
}

TEST_F(LeaderboardRowsTest, AnEntryWithoutItsBattleIsEmpty) {
    ArenaMatchItem& rival = Show<ArenaMatchItem>();
    rival.Init(LeaderboardEntry());
    EXPECT_EQ(TextAt("_userName"), "");
}

TEST_F(LeaderboardRowsTest, WhoeverIsMetWearsHisTitle) {
    const auto result = std::make_shared<BattleResult>();
    result->UserTitle = "title-champion";
    LeaderboardEntry entry;
    entry.BattleResult = result;
    Show<ArenaMatchItem>("<LadderEntry/>").InitSmall(entry);
    Show<ArenaMatchItem>("<RivalHeader/>").InitSmall(entry);
    Show<BattleHistoryItem>("<RaidFight/>").Init(result, nullptr, nullptr);
    for (const char* row : {"LadderEntry", "RivalHeader", "RaidFight"})
        EXPECT_EQ(TextAt(std::string(row) + "/_titleText"), "Champion of the Pit");
}

TEST_F(LeaderboardRowsTest, AMadeUpGuildHasNoProfileToPress) {
    BattleHistoryItem& run = Show<BattleHistoryItem>();
    ArenaMatchItem& rival = Show<ArenaMatchItem>();
    for (const std::string id : {"", "owls"}) {
        auto result = std::make_shared<BattleResult>();
        result->AccountId = id;
        run.Init(result, nullptr, nullptr);
        rival.SetProfileID(id);
        for (const char* button : {"_profileButton", "_publicProfileButton"})
            EXPECT_EQ(Robot::At<Button>(button).Interactable(), !id.empty()) << button;
    }
}
