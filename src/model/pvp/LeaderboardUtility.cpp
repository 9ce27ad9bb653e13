/*
 * Works out when a leaderboard's cycles begin and end, what a battle scores there, and which prize
 * a rank earns. Dates start from StartOf, which turns a cycle type and a date into the beginning
 * of that cycle; the board's id, its end and the reward dates build on it. Scores and tie breakers
 * come from a BattleResult, ranks go through GetPrizeTierIndex, and a player's history is looked
 * up in his account by the board's _guid. No state is kept here: the functions read their
 * arguments, the static records and, for claims and daily attempts, the clock.
 */
#include "model/pvp/LeaderboardUtility.h"
#include "engine/base/Format.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardResult.h"
#include "model/time/DateTimeExtensions.h"
#include "model/time/UnixTimeUtility.h"

static constexpr double SECONDS_PER_DAY = 86400;

// Callers take null as no history on this board. The account must have its LeaderboardInfo.
static const UserLeaderboard* Find(const UserAccount& account, const LeaderboardData* leaderboard) {
    return account.LeaderboardInfo->Leaderboards.Find(leaderboard->_guid);
}

// The cycle is a parameter of its own so that board dates and reward dates can share this code.
// Weeks begin on Monday: Wednesday 5 March 2025 gives Monday 3 March.
static DateTime StartOf(LeaderboardCycleType cycle, const LeaderboardData* leaderboard, DateTime date) {
    switch (cycle) {
    case LeaderboardCycleType::Daily: return date.Date();
    case LeaderboardCycleType::Weekly: return DateTimeExtensions::StartOfWeek(date, DayOfWeek::Monday);
    case LeaderboardCycleType::Monthly: return DateTimeExtensions::StartOfMonth(date);
    // A single cycle covers all time, so the date plays no part; without a start date it begins at
    // MinValue.
    case LeaderboardCycleType::NeverReset:
        return leaderboard->_startDate != 0 ? UnixTimeUtility::FromUnixTime(leaderboard->_startDate) : DateTime::MinValue;
    case LeaderboardCycleType::EveryXDays:
        return UnixTimeUtility::FromUnixTime(LeaderboardUtility::GetLastStartDateFromCadence(
            leaderboard->_startDate, UnixTimeUtility::ToUnixTime(date), leaderboard->_everyXDays));
    }
    return DateTime::MinValue;
}

std::string LeaderboardUtility::GetLeaderboardId(const LeaderboardData* leaderboard, DateTime date) {
    // The id is built from the cycle's start, not from the date given, so every moment of a cycle
    // leads to the same board: on a weekly one, 5 and 9 March 2025 both give month 3, day 3, year
    // 2025. A change to the format would no longer match ids made before it.
    DateTime start = GetLeaderboardStartDate(leaderboard, date);
    return Format("{0}-{1}-{2}-{3}", leaderboard->_guid, start.Month(), start.Day(), start.Year());
}

DateTime LeaderboardUtility::GetLeaderboardStartDate(const LeaderboardData* leaderboard, DateTime date) {
    return StartOf(leaderboard->_cycleType, leaderboard, date);
}

DateTime LeaderboardUtility::GetLeaderboardEndDate(const LeaderboardData* leaderboard, DateTime date) {
    // The end is the moment at which the next cycle starts, so it no longer belongs to this one.
    DateTime start = GetLeaderboardStartDate(leaderboard, date);
    switch (leaderboard->_cycleType) {
    case LeaderboardCycleType::Daily: return start.AddDays(1);
    case LeaderboardCycleType::Weekly: return start.AddDays(7);
    case LeaderboardCycleType::Monthly: return start.AddMonths(1);
    case LeaderboardCycleType::NeverReset: break;
    case LeaderboardCycleType::EveryXDays: return start.AddDays(leaderboard->_everyXDays);
    }
    return DateTime::MinValue;
}

DateTime LeaderboardUtility::GetLeaderboardRewardStartDate(const LeaderboardData* leaderboard, DateTime date) {
    return StartOf(leaderboard->_rewardCycleType, leaderboard, date);
}

DateTime LeaderboardUtility::GetPreviousLeaderboardRewardStartDate(const LeaderboardData* leaderboard, DateTime date) {
    DateTime start = GetLeaderboardRewardStartDate(leaderboard, date);
    switch (leaderboard->_rewardCycleType) {
    case LeaderboardCycleType::Daily: return start.AddDays(-1);
    case LeaderboardCycleType::Weekly: return start.AddDays(-7);
    case LeaderboardCycleType::Monthly: return start.AddMonths(-1);
    // There is no earlier cycle, so the start itself is returned below.
    case LeaderboardCycleType::NeverReset: break;
    case LeaderboardCycleType::EveryXDays: return start.AddDays(-leaderboard->_everyXDays);
    }
    return start;
}

double LeaderboardUtility::GetLastStartDateFromCadence(double initialStartDate, double referenceDate, int cadenceInDays) {
    // Before the first start there is no cycle to look back to, so the first start is the answer.
    // The same check keeps a cadence of 0 out of the division.
    if (referenceDate < initialStartDate || cadenceInDays <= 0)
        return initialStartDate;
    double days = (referenceDate - initialStartDate) / SECONDS_PER_DAY;
    // Rounds down to whole cycles: with a cadence of 3 and 7.5 days gone by, floor(2.5) is 2, so
    // the start lies 6 days after the first.
    return initialStartDate + std::floor(days / cadenceInDays) * cadenceInDays * SECONDS_PER_DAY;
}

// The member pointer lets battles and currencies share one search though their reference types
// differ. The filter drops pointers from a local list and leaves the records alone.
template <class Reference>
static std::vector<LeaderboardData*> LeaderboardsBy(Reference LeaderboardData::* field, const std::string& id) {
    auto leaderboards = AllRecords<LeaderboardData>();
    std::erase_if(leaderboards, [&](auto* leaderboard) { return (leaderboard->*field)._guid != id; });
    return leaderboards;
}

std::vector<LeaderboardData*> LeaderboardUtility::GetLeaderboardsForBattle(const BattleData* battle) {
    return LeaderboardsBy(&LeaderboardData::_battle, battle->_guid);
}

std::vector<LeaderboardData*> LeaderboardUtility::GetLeaderboardsForCurrencyEarned(const CurrencyData* currency) {
    return LeaderboardsBy(&LeaderboardData::_currencyEarned, currency->_guid);
}

static int RankJumpScore(const BattleResult& result) {
    if (!result.RankBattleInfo)
        throw std::runtime_error("Attempted tos score on rank jump leaderboard but no rank information found.");
    // Counted in 64 bits so that the + 1 cannot overflow at the largest int. Unless the result is
    // NotCompleted, a defender's score of 1200 gives 1201, just past him; the max below keeps the
    // score at 1 or more.
    int64_t score = result.Result == BattleProgressState::NotCompleted
                        ? result.RankBattleInfo->AttackLeaderboardScore
                        : int64_t(result.RankBattleInfo->DefenderLeaderboardScore) + 1;
    return ToInt(double(std::max<int64_t>(1, score)));
}

Shared<BattleResult> LeaderboardUtility::BattleOf(const LeaderboardEntry& entry) {
    // Spares callers the null check. The empty result is made anew and is not stored in the entry.
    return entry.BattleResult ? entry.BattleResult : std::make_shared<const BattleResult>();
}

int LeaderboardUtility::GetLeaderboardScoreFromBattleResult(const LeaderboardData* leaderboard, const BattleResult& result) {
    switch (leaderboard->_leaderboardCalculationType) {
    case LeaderboardCalculationType::TotalClearedRooms: return result.LeaderboardScore;
    case LeaderboardCalculationType::HighestDamage: return BattleUtility::GetTotalDamageDealt(&result);
    case LeaderboardCalculationType::RankJump: return RankJumpScore(result);
    case LeaderboardCalculationType::PvPBanners: return BattleUtility::GetBannersFromBattle(&result);
    // Earned currency is not read from a battle here, so such a board gets 0.
    case LeaderboardCalculationType::CurrencyEarned: break;
    }
    return 0;
}

int LeaderboardUtility::GetLeaderboardTieBreaker(const LeaderboardData* leaderboard, const BattleResult& result) {
    // Turns a smaller time into a greater number, since the greater tie breaker wins: 95 seconds
    // give 2147483647 - 95 = 2147483552, 60 seconds give 2147483587. Negative times count as 0, as
    // subtracting them would overflow.
    auto beforeTheLatest = [](double time) { return std::numeric_limits<int>::max() - std::max(0, RoundToInt(time)); };
    switch (leaderboard->_leaderboardTieBreakType) {
    case LeaderboardTieBreakType::BattleDuration: return beforeTheLatest(result.TimeToCompletion);
    case LeaderboardTieBreakType::BattleStartDate: return beforeTheLatest(result.TimeStarted);
    }
    return 0;
}

/// The last rank of a share of the ranks after the first `fixedRanks`.
static int64_t LastRank(const PrizeTierData& tier, int totalRanks, int fixedRanks) {
    // The ceil below lets a rank that is partly covered count in full: with 10 fixed ranks, 51 in
    // total and a share of 0.25, 0.25 * 41 = 10.25 becomes 11, so the last rank is 21.
    float share = tier._percentileRank * float(int64_t(totalRanks) - fixedRanks);
    return int64_t(fixedRanks) + ToInt(std::ceil(share));
}

int LeaderboardUtility::GetPrizeTierIndex(const std::vector<PrizeTierData>& prizeTiers, int playerRank, int totalRanks,
                                          const PrizeTierData** earnedPrizeTier) {
    // Cleared before any return, so that -1 does not leave an old pointer with the caller.
    if (earnedPrizeTier)
        *earnedPrizeTier = nullptr;
    // Ranks count from 1. Without this check a rank of 0 would pass the share tiers, which test
    // just an upper limit.
    if (playerRank <= 0)
        return -1;
    // Shares are taken of the ranks after the highest fixed one, so it must be known before any
    // tier is tested.
    int fixedRanks = 0;
    for (const PrizeTierData& tier : prizeTiers)
        if (tier._rankType == PrizeRankType::Rank)
            fixedRanks = std::max(fixedRanks, tier._maxRank);
    // Share tiers have no lower limit, so the order decides and the first match wins. With fixed
    // ranks up to 10, 50 ranks in total and shares of 0.25 and 0.5, the limits are 20 and 30; rank
    // 15 fits both and gets the earlier tier.
    for (const PrizeTierData& tier : prizeTiers) {
        bool contains = tier._rankType == PrizeRankType::Rank
                            ? playerRank >= tier._minRank && playerRank <= tier._maxRank
                            : playerRank <= std::min<int64_t>(totalRanks, LastRank(tier, totalRanks, fixedRanks));
        if (!contains)
            continue;
        // Points into the caller's vector, so it holds as long as that vector lives and is not
        // changed.
        if (earnedPrizeTier)
            *earnedPrizeTier = &tier;
        // The index comes from the element's address, which is why the loop must go by reference
        // and not by copy.
        return int(&tier - prizeTiers.data());
    }
    return -1;
}

int LeaderboardUtility::GetPrizeTierIndex(const LeaderboardData* leaderboard, const LeaderboardEntry* userResult,
                                          const PrizeTierData** earnedPrizeTier) {
    // A missing entry counts as rank 0, which gives -1 and clears earnedPrizeTier.
    return GetPrizeTierIndex(leaderboard->_prizeTiers, userResult ? userResult->Rank : 0,
                             userResult ? userResult->TotalEntries : 0, earnedPrizeTier);
}

int LeaderboardUtility::NextPrizeTierRank(const std::vector<PrizeTierData>& prizeTiers, int playerRank, int totalRanks,
                                          const PrizeTierData** nextPrizeTier) {
    if (nextPrizeTier)
        *nextPrizeTier = nullptr;
    int index = GetPrizeTierIndex(prizeTiers, playerRank, totalRanks);
    // From the best tier there is nowhere to climb. The check for no tiers must come before
    // back(), which needs at least one.
    if (index == 0 || prizeTiers.empty())
        return -1;
    // Tiers stand best first, so one place earlier is one step better: from index 2 the next is 1.
    // Whoever is in no tier yet aims for the last.
    const PrizeTierData& next = index < 0 ? prizeTiers.back() : prizeTiers[index - 1];
    if (nextPrizeTier)
        *nextPrizeTier = &next;
    return next._rankType == PrizeRankType::Rank ? std::min(totalRanks, next._maxRank) : int(LastRank(next, totalRanks, 0));
}

bool LeaderboardUtility::AlreadyClaimedLastReward(const UserAccount& account, const LeaderboardData* leaderboard) {
    const UserLeaderboard* own = Find(account, leaderboard);
    DateTime previousStart = GetPreviousLeaderboardRewardStartDate(leaderboard, UnixTimeUtility::NowDateTime());
    return own && own->LastClaimedRewardDateTime > UnixTimeUtility::ToUnixTime(previousStart);
}

bool LeaderboardUtility::HasPrize(const LeaderboardResult* claimed) {
    // ClaimPrizeRank starts at -1, so a result in which it was not set brings no prize.
    return claimed && !claimed->PreviouslyClaimed && !claimed->LootEarned.empty() && claimed->ClaimPrizeRank != -1;
}

int LeaderboardUtility::RewardRankEarned(const UserAccount& account, const LeaderboardData* leaderboard,
                                         const LeaderboardResult* result) {
    // 0 is no rank, and GetPrizeTierIndex finds no tier for it.
    if (!result || !result->UserEntry)
        return 0;
    const UserLeaderboard* own = Find(account, leaderboard);
    // A stored rank of 0 means none was noted, and then the present rank counts. With 4 stored and
    // a present rank of 9, the reward is that of rank 4.
    if (leaderboard->_rewardClaimType == LeaderboardRewardClaimType::HighestRank && own && own->HighestRankSinceLastClaim > 0)
        return own->HighestRankSinceLastClaim;
    return result->UserEntry->Rank;
}

int LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(const UserAccount& account,
                                                                  const LeaderboardData* leaderboard) {
    // Without a limit there is no number to give; 1 just says that another attempt is possible.
    if (leaderboard->_maxScoresPerDay <= 0)
        return 1;
    const UserLeaderboard* own = Find(account, leaderboard);
    // The stored count belongs to the day of its last reset. If that was before today, the full
    // number is open again; otherwise a limit of 5 with 2 attempts made leaves 3.
    if (!own || own->LastDailyScoreReset < UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today()))
        return leaderboard->_maxScoresPerDay;
    return leaderboard->_maxScoresPerDay - own->TotalDailyScoreAttempts;
}

std::string LeaderboardUtility::GetOwnerIdForLeaderboard(const UserAccount& account, const LeaderboardData* leaderboard) {
    if (leaderboard->_leaderboardEntity == LeaderboardScoreEntity::Alliance)
        return account.AllianceInfo ? account.AllianceInfo->AllianceId : "";
    return account.Id;
}

std::string_view LeaderboardUtility::ToNakamaString(LeaderboardSortType sortType) {
    return sortType == LeaderboardSortType::Ascending ? "asc" : "desc";
}

std::string_view LeaderboardUtility::ToNakamaString(LeaderboardScoreSetType scoreSetType) {
    // Set is handled by the default, which also takes any value outside the enum. The views refer
    // to string literals, so a caller may keep them.
    switch (scoreSetType) {
    case LeaderboardScoreSetType::Increment: return "incr";
    case LeaderboardScoreSetType::Best: return "best";
    default: return "set";
    }
}
