/*
 * Checks how leaderboards divide time into cycles, match ranks to prize tiers, turn battles into
 * scores and tie breakers, and limit claims and daily attempts. The calendar, tier and battle
 * tests pass everything in, including the current time, and walk through tables of cases. The
 * account tests share a fixture with a set clock, because the functions they call take no time
 * argument. A last test covers the bounds of the tactics grid.
 */
#include "model/pvp/LeaderboardUtility.h"
#include "engine/base/DateText.h"
#include "model/account/UserAccount.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/battle/BattleData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardResult.h"
#include "model/squads/TacticsData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/model/RulesTest.h"

// Dates are compared as text so that a failure prints readable values; seconds are lost on the
// way.
static std::string Text(DateTime date) { return DateText(UnixTimeUtility::ToUnixTime(date), "yyyy-MM-dd HH:mm"); }

TEST(LeaderboardUtilityTest, CyclesBeginByTheCalendar) {
    using D = DateTime;
    using enum LeaderboardCycleType;
    const double newYearNoon = UnixTimeUtility::ToUnixTime(D::Of(2025, 1, 1, 12));
    // A cycle includes its start and excludes its end. Weeks run from Monday, so Sunday 9 March
    // 2025 still belongs to 3 March, and midnight of 3 March already opens that week. EveryXDays
    // counts from the start date with its hour: 4 January 11:59 is in the first three days, 12:00
    // in the next. A time before the start date gets the first cycle. For NeverReset the year 1
    // stands for no end, and also for no start when no date is set.
    struct {
        LeaderboardCycleType cycle;
        double first;
        DateTime now;
        const char *id, *start, *end, *before;
    } cases[] = {
        {Daily, 0, D::Of(2024, 12, 31, 23, 59), "b-12-31-2024", "2024-12-31 00:00", "2025-01-01 00:00", "2024-12-30 00:00"},
        {Weekly, 0, D::Of(2025, 3, 9, 23, 59), "b-3-3-2025", "2025-03-03 00:00", "2025-03-10 00:00", "2025-02-24 00:00"},
        {Weekly, 0, D::Of(2025, 3, 3), "b-3-3-2025", "2025-03-03 00:00", "2025-03-10 00:00", "2025-02-24 00:00"},
        {Monthly, 0, D::Of(2025, 1, 31, 18), "b-1-1-2025", "2025-01-01 00:00", "2025-02-01 00:00", "2024-12-01 00:00"},
        {NeverReset, 0, D::Of(2025, 1, 1), "b-1-1-1", "0001-01-01 00:00", "0001-01-01 00:00", "0001-01-01 00:00"},
        {NeverReset, newYearNoon, D::Of(2020, 1, 1), "b-1-1-2025", "2025-01-01 12:00", "0001-01-01 00:00", "2025-01-01 12:00"},
        {EveryXDays, newYearNoon, D::Of(2025, 1, 4, 11, 59), "b-1-1-2025", "2025-01-01 12:00", "2025-01-04 12:00",
         "2024-12-29 12:00"},
        {EveryXDays, newYearNoon, D::Of(2025, 1, 4, 12), "b-1-4-2025", "2025-01-04 12:00", "2025-01-07 12:00",
         "2025-01-01 12:00"},
        {EveryXDays, newYearNoon, D::Of(2024, 12, 30), "b-1-1-2025", "2025-01-01 12:00", "2025-01-04 12:00", "2024-12-29 12:00"},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(Text(c.now) + " " + *NamesOf(c.cycle).NameOf(int(c.cycle)));
        LeaderboardData board;
        board._guid = "b";
        // The id, start and end are checked along with the previous reward start, so both cycle
        // settings have to agree for one row to describe them all.
        board._cycleType = board._rewardCycleType = c.cycle;
        // Only the EveryXDays rows depend on this; the calendar cycles must come out the same
        // despite it.
        board._everyXDays = 3;
        board._startDate = c.first;
        EXPECT_EQ(LeaderboardUtility::GetLeaderboardId(&board, c.now), c.id);
        EXPECT_EQ(Text(LeaderboardUtility::GetLeaderboardStartDate(&board, c.now)), c.start);
        EXPECT_EQ(Text(LeaderboardUtility::GetLeaderboardEndDate(&board, c.now)), c.end);
        EXPECT_EQ(Text(LeaderboardUtility::GetPreviousLeaderboardRewardStartDate(&board, c.now)), c.before);
    }
}

// Leaves the rank type at its default, which the tests rely on to mean fixed ranks, both ends
// included.
static PrizeTierData Ranks(int from, int to) {
    PrizeTierData tier;
    tier._minRank = from;
    tier._maxRank = to;
    return tier;
}
static PrizeTierData Share(float share) {
    PrizeTierData tier;
    tier._rankType = PrizeRankType::Percentile;
    tier._percentileRank = share;
    return tier;
}
// The fold appends from left to right, and that order matters because tiers are found by index.
template <class... T> static std::vector<PrizeTierData> Tiers(T... tier) {
    std::vector<PrizeTierData> tiers;
    (tiers.push_back(std::move(tier)), ...);
    return tiers;
}

TEST(LeaderboardUtilityTest, RanksEarnTheFirstTierThatHoldsThem) {
    auto common = Tiers(Ranks(1, 1), Ranks(2, 10), Share(0.1f));
    auto half = Tiers(Share(0.5f), Share(1));
    std::vector<PrizeTierData> none;
    // Earning and looking ahead count a share differently. To earn, it covers a part of the
    // entries left after the fixed ranks, rounded up: of 1000, ranks 11 to 109. The next rank to
    // reach is taken from all entries, so rank 110 is told 100. Shares do not push each other
    // back: among three entries a half ends at rank 2 and the whole at 3. Ranks of 0 or less earn
    // nothing.
    struct {
        // A reference, so the vectors have to outlive the table and stay untouched until the loop
        // is done.
        const std::vector<PrizeTierData>& tiers;
        int rank, of, tier, next;
    } cases[] = {
        {common, 1, 1000, 0, -1},     {common, 2, 1000, 1, 1},     {common, 10, 1000, 1, 1}, {common, 11, 1000, 2, 10},
        {common, 109, 1000, 2, 10},                                                          // 10 and a tenth of the other 990
        {common, 110, 1000, -1, 100},                                                        // a tenth of all
        {common, 0, 1000, -1, 100},   {common, -3, 1000, -1, 100}, {common, 11, 12, 2, 10},  // 0.2 of a rank is one
        {common, 12, 12, -1, 2},      {common, 11, 5, -1, 1},                                // fewer entries than fixed ranks
        {half, 2, 3, 0, -1},          {half, 3, 3, 1, 2},          {half, 4, 3, -1, 3},      {none, 1, 10, -1, -1},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(std::to_string(c.rank) + " of " + std::to_string(c.of));
        // Left unset on purpose of the check: both calls must write their pointer, with null where
        // no tier applies.
        const PrizeTierData *earned, *next;
        EXPECT_EQ(LeaderboardUtility::GetPrizeTierIndex(c.tiers, c.rank, c.of, &earned), c.tier);
        // The earned tier is an element of the caller's vector, not a copy, so it is valid only as
        // long as that vector is.
        EXPECT_EQ(earned, c.tier < 0 ? nullptr : &c.tiers[c.tier]);
        EXPECT_EQ(LeaderboardUtility::NextPrizeTierRank(c.tiers, c.rank, c.of, &next), c.next);
        EXPECT_EQ(next == nullptr, c.next < 0);
    }
    LeaderboardData board;
    // Empties common, to which the table still refers, so this has to come after the loop.
    board._prizeTiers = std::move(common);
    EXPECT_EQ(LeaderboardUtility::GetPrizeTierIndex(&board, nullptr), -1);
}

TEST(LeaderboardUtilityTest, BattlesScore) {
    using enum LeaderboardCalculationType;
    // Under RankJump a battle with stars scores one more than the defender, 9 giving 10, even if
    // that is below the attacker's own score, as with 7 against 0. A battle not completed keeps
    // the own score, but at least 1.
    struct {
        BattleProgressState result;
        int own, defender, score;
    } cases[] = {{BattleProgressState::NotCompleted, 0, 9, 1},
                 {BattleProgressState::NotCompleted, 7, 9, 7},
                 {BattleProgressState::Star1, 7, 0, 1},
                 {BattleProgressState::Star3, 7, 9, 10}};
    LeaderboardData board;
    board._leaderboardCalculationType = RankJump;
    BattleResult result;
    for (auto& c : cases) {
        result.Result = c.result;
        auto& ranks = result.RankBattleInfo.Edit();
        ranks.AttackLeaderboardScore = c.own;
        ranks.DefenderLeaderboardScore = c.defender;
        EXPECT_EQ(LeaderboardUtility::GetLeaderboardScoreFromBattleResult(&board, result), c.score);
    }
    result.RankBattleInfo = nullptr;
    EXPECT_THROW(LeaderboardUtility::GetLeaderboardScoreFromBattleResult(&board, result), std::runtime_error);

    result.TimeStarted = 1'700'000'000;
    result.TimeToCompletion = 90.4;
    // Higher is better, so the time is taken from the largest int: 2147483647 - 90.
    EXPECT_EQ(LeaderboardUtility::GetLeaderboardTieBreaker(&board, result), 2'147'483'557);
    result.TimeToCompletion = 90.5;
    EXPECT_EQ(LeaderboardUtility::GetLeaderboardTieBreaker(&board, result), 2'147'483'557) << "the time goes to the even second";
    board._leaderboardTieBreakType = LeaderboardTieBreakType::BattleStartDate;
    EXPECT_EQ(LeaderboardUtility::GetLeaderboardTieBreaker(&board, result), 447'483'647);
    // A start time beyond the largest int would give a negative number; the result stops at 0.
    result.TimeStarted = 3e9;
    EXPECT_EQ(LeaderboardUtility::GetLeaderboardTieBreaker(&board, result), 0);
}

struct LeaderboardAccountTest : testing::Test {
    LeaderboardAccountTest() {
        board._guid = "b";
        // Wednesday, 12 March 2025, 15:00: the running week began on the 10th and the one before
        // on the 3rd.
        Clock::Set(Unix(12, 15));
    }
    // The clock is shared, so a set time would otherwise carry over into later tests.
    ~LeaderboardAccountTest() override { Clock::UseDevice(); }
    static double Unix(int day, int hour = 0) { return UnixTimeUtility::ToUnixTime(DateTime::Of(2025, 3, day, hour)); }
    UserLeaderboard& Own() { return account.LeaderboardInfo.Edit().Leaderboards["b"]; }

    UserAccount account;
    LeaderboardData board;
};

TEST_F(LeaderboardAccountTest, RewardsAreClaimedOnceACycle) {
    board._rewardCycleType = LeaderboardCycleType::Weekly;
    // Asked before Own() is first used, so the account has no record for this board yet.
    EXPECT_FALSE(LeaderboardUtility::AlreadyClaimedLastReward(account, &board));
    // A claim counts only when it is later than the start of the previous cycle; one at that very
    // moment does not.
    Own().LastClaimedRewardDateTime = Unix(3);
    EXPECT_FALSE(LeaderboardUtility::AlreadyClaimedLastReward(account, &board));
    Own().LastClaimedRewardDateTime = Unix(3) + 1;
    EXPECT_TRUE(LeaderboardUtility::AlreadyClaimedLastReward(account, &board));

    LeaderboardResult result;
    // Without an entry of the user there is no rank, which is reported as 0.
    EXPECT_EQ(LeaderboardUtility::RewardRankEarned(account, &board, &result), 0);
    auto entry = std::make_shared<LeaderboardEntry>();
    entry->Rank = 9;
    result.UserEntry = entry;
    Own().HighestRankSinceLastClaim = 4;
    EXPECT_EQ(LeaderboardUtility::RewardRankEarned(account, &board, &result), 9);
    board._rewardClaimType = LeaderboardRewardClaimType::HighestRank;
    EXPECT_EQ(LeaderboardUtility::RewardRankEarned(account, &board, &result), 4);
    // A highest rank of 0 means none was recorded, so the entry's current rank is used instead.
    Own().HighestRankSinceLastClaim = 0;
    EXPECT_EQ(LeaderboardUtility::RewardRankEarned(account, &board, &result), 9);
}

TEST_F(LeaderboardAccountTest, AttemptsComeBackWithTheDay) {
    EXPECT_EQ(LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(account, &board), 1) << "not counted";
    board._maxScoresPerDay = 3;
    EXPECT_EQ(LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(account, &board), 3);
    Own().TotalDailyScoreAttempts = 2;
    // A reset at today's midnight keeps the two attempts counted, leaving 3 - 2. One second
    // earlier belongs to yesterday, and all three are back.
    Own().LastDailyScoreReset = Unix(12);
    EXPECT_EQ(LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(account, &board), 1);
    Own().LastDailyScoreReset = Unix(12) - 1;
    EXPECT_EQ(LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(account, &board), 3);
}

TEST(TacticsDataTest, CellsOutsideTheGridAreEmpty) {
    IntGrid grid;
    EXPECT_EQ(grid.GridSize(), glm::ivec2(0));
    // The rows differ in length, and the grid is as wide as the longer one. Cell (0, 2) therefore
    // lies within GridSize but past the end of its row, and has to read as 0 like the cells beyond
    // the rows or at negative positions.
    grid._cells = {{0, 1}, {2, 0, 3}};
    EXPECT_EQ(grid.GridSize(), glm::ivec2(2, 3));
    EXPECT_EQ(grid.GetCell(1, 2), 3);
    EXPECT_EQ(grid.GetCell(0, 1), 1);
    for (auto [x, y] : {std::pair(0, 2), {2, 0}, {-1, 0}, {0, -1}})
        EXPECT_EQ(grid.GetCell(x, y), 0);
}
