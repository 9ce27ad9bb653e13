#pragma once
#include "model/pvp/LeaderboardData.h"

struct BattleResult;
struct DateTime;
struct LeaderboardEntry;
struct LeaderboardResult;
struct UserAccount;

/// When leaderboards begin anew, what a battle scores there, and what a rank earns.
struct LeaderboardUtility {
    /// The name of the cycle's own board.
    static std::string GetLeaderboardId(const LeaderboardData* leaderboard, DateTime date);
    static DateTime GetLeaderboardStartDate(const LeaderboardData* leaderboard, DateTime date);
    /// The first date there is, if it never ends.
    static DateTime GetLeaderboardEndDate(const LeaderboardData* leaderboard, DateTime date);
    static DateTime GetLeaderboardRewardStartDate(const LeaderboardData* leaderboard, DateTime date);
    static DateTime GetPreviousLeaderboardRewardStartDate(const LeaderboardData* leaderboard, DateTime date);
    /// In seconds since 1970, like its dates.
    static double GetLastStartDateFromCadence(double initialStartDate, double referenceDate, int cadenceInDays);

    static std::vector<LeaderboardData*> GetLeaderboardsForBattle(const BattleData* battle);
    static std::vector<LeaderboardData*> GetLeaderboardsForCurrencyEarned(const CurrencyData* currency);

    /// An empty one if the server has sent none.
    static Shared<BattleResult> BattleOf(const LeaderboardEntry& entry);
    static int GetLeaderboardScoreFromBattleResult(const LeaderboardData* leaderboard, const BattleResult& result);
    /// The greater wins: who began earlier, or was faster.
    static int GetLeaderboardTieBreaker(const LeaderboardData* leaderboard, const BattleResult& result);

    /// The first tier that holds the rank, or -1.
    static int GetPrizeTierIndex(const std::vector<PrizeTierData>& prizeTiers, int playerRank, int totalRanks,
                                 const PrizeTierData** earnedPrizeTier = nullptr);
    static int GetPrizeTierIndex(const LeaderboardData* leaderboard, const LeaderboardEntry* userResult,
                                 const PrizeTierData** earnedPrizeTier = nullptr);
    /// The rank at which the next better tier begins, or -1 in the best.
    static int NextPrizeTierRank(const std::vector<PrizeTierData>& prizeTiers, int playerRank, int totalRanks,
                                 const PrizeTierData** nextPrizeTier = nullptr);

    static bool AlreadyClaimedLastReward(const UserAccount& account, const LeaderboardData* leaderboard);
    /// Whether a claim has brought anything. `claimed` may be nothing.
    static bool HasPrize(const LeaderboardResult* claimed);
    static int RewardRankEarned(const UserAccount& account, const LeaderboardData* leaderboard, const LeaderboardResult* result);
    static int GetRemainingLeaderboardDailyScoreAttempts(const UserAccount& account, const LeaderboardData* leaderboard);
    /// Of the player or of his alliance. Empty for someone without one.
    static std::string GetOwnerIdForLeaderboard(const UserAccount& account, const LeaderboardData* leaderboard);

    // The names that the realtime server knows.
    static std::string_view ToNakamaString(LeaderboardSortType sortType);
    static std::string_view ToNakamaString(LeaderboardScoreSetType scoreSetType);

    template <class T> static T Clamp(T val, T min, T max) { return val < min ? min : val <= max ? val : max; }
};
