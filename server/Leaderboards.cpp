/*
 * Keeps the scores of all boards in one table, ranks them, and works out what a battle adds and
 * which prize a rank earns. Each cycle of a board has an id of its own, made from the board and a
 * date, so a new cycle starts empty without anything being cleared. Count stores a battle's score
 * through Put and ranks the board again; View and EntryAt build what is shown from that ranking
 * and the stored battles. The player's attempts, best rank and last claim are kept in his account,
 * not in the table.
 */
#include "server/Leaderboards.h"
#include "engine/base/Json.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/loot/LootBoxData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "server/Caller.h"
#include "server/ReadStored.h"

Leaderboards::Leaderboards(Database& data)
    : _data(data) {
    // The key allows one row for each owner in a cycle, which is what Put's update on conflict
    // relies on.
    _data.Run("CREATE TABLE IF NOT EXISTS score (board TEXT, owner TEXT, score INTEGER, tie INTEGER, result TEXT, "
              "PRIMARY KEY (board, owner))");
}

auto Leaderboards::Ranking(const LeaderboardData& board, DateTime date) const -> std::vector<Place> {
    const bool isAscending = board._leaderboardSortType == LeaderboardSortType::Ascending;
    std::vector<Place> ranking;
    // Equal scores go by the higher tie value, whichever way the board is sorted, and then by the
    // older row. With 50 points each, a tie of 7 stands before a tie of 3.
    for (auto& row :
         _data.Run(isAscending ? "SELECT owner, score FROM score WHERE board = ? ORDER BY score, tie DESC, rowid"
                               : "SELECT owner, score FROM score WHERE board = ? ORDER BY score DESC, tie DESC, rowid",
                   {LeaderboardUtility::GetLeaderboardId(&board, date)}))
        ranking.push_back({row[0], std::stoi(row[1])});
    return ranking;
}

Shared<BattleResult> Leaderboards::ResultOf(const LeaderboardData& board, DateTime date, const std::string& owner) const {
    auto rows = _data.Run("SELECT result FROM score WHERE board = ? AND owner = ?",
                          {LeaderboardUtility::GetLeaderboardId(&board, date), owner});
    // No row means no result, but a row whose battle can't be read gives an empty one. EntryAt
    // uses the result unchecked, which works because its owners come from the ranking.
    if (rows.empty())
        return nullptr;
    const Shared<BattleResult> result = ReadStored<BattleResult>("The battle that is shown for " + owner, rows[0][0]);
    return result ? result : std::make_shared<BattleResult>();  // he keeps his place
}

LeaderboardEntry Leaderboards::EntryAt(const LeaderboardData& board, DateTime date, const std::vector<Place>& ranking,
                                       size_t index) const {
    // The index must lie within the ranking; callers check that. Index 0 is rank 1.
    const auto& [owner, score] = ranking[index];
    const Shared<BattleResult> result = ResultOf(board, date, owner);
    const bool isAlliance = board._leaderboardEntity == LeaderboardScoreEntity::Alliance;
    LeaderboardEntry entry;
    entry.BattleResult = result;
    entry.BattleResultId = result->Id;
    entry.TotalEntries = int(ranking.size());
    entry.Score = score;
    entry.Rank = int(index) + 1;
    entry.LeaderboardId = LeaderboardUtility::GetLeaderboardId(&board, date);
    entry.LeaderboardDataId = board._guid;
    entry.OwnerId = owner;
    // Names and portrait come from the stored battle, so they are as they were when it was put
    // there.
    entry.OwnerName = isAlliance ? result->AllianceName : result->Username;
    entry.OwnerPortrait = result->UserNameIcon;
    entry.OwnerTitle = result->UserTitle;
    entry.OwnerAllianceId = result->AllianceId;
    entry.OwnerAllianceName = result->AllianceName;
    return entry;
}

LeaderboardResult Leaderboards::View(const LeaderboardData& board, DateTime date, const std::string& owner, int limit) const {
    const std::vector<Place> ranking = Ranking(board, date);
    auto entryAt = [&](size_t index) { return EntryAt(board, date, ranking, index); };
    auto shared = [&](size_t index) { return std::make_shared<LeaderboardEntry>(entryAt(index)); };

    LeaderboardResult view;
    view.LeaderboardId = LeaderboardUtility::GetLeaderboardId(&board, date);
    view.LeaderboardDataId = board._guid;
    const DateTime start = LeaderboardUtility::GetLeaderboardStartDate(&board, date);
    view.StartDate = Format("{0:D4}-{1:D2}-{2:D2}T00:00:00Z", start.Year(), start.Month(), start.Day());
    // A negative limit is raised to 0 before it becomes a size_t, where it would turn into a huge
    // number.
    for (size_t i = 0; i < std::min(ranking.size(), size_t(std::max(limit, 0))); i++)
        view.TopEntries.push_back(entryAt(i));
    // An empty board has no last entry to point to, and size() - 1 would wrap around.
    if (ranking.empty())
        return view;
    view.BottomRankEntry = shared(ranking.size() - 1);
    // An owner without a row gets the size of the ranking as his index, and no entry of his own.
    const size_t own = size_t(std::ranges::find(ranking, owner, &Place::Owner) - ranking.begin());
    if (own < ranking.size())
        view.UserEntry = shared(own);
    // Rank 0 tells the rules that the owner isn't ranked. What comes back is a rank from 1, so it
    // is checked against the board's size before it becomes an index.
    const int next =
        LeaderboardUtility::NextPrizeTierRank(board._prizeTiers, own < ranking.size() ? int(own) + 1 : 0, int(ranking.size()));
    if (next > 0 && next <= int(ranking.size()))
        view.NextPrizeTierRankEntry = shared(size_t(next) - 1);
    return view;
}

/// Rows and rivals need no statistics, which are most of a result.
static std::string TextOf(const BattleResult& result) {
    // The statistics are dropped from a copy, as the caller's result is still in use.
    BattleResult kept = Cloned(result);
    for (CharacterBattleResult& member : kept.CharacterResults)
        member.StatTracker = nullptr;
    return ToJson(kept);
}

void Leaderboards::Put(const LeaderboardData& board, DateTime date, const std::string& owner, int score,
                       const BattleResult& result) const {
    // An update keeps the row and its rowid, so an owner who improves doesn't lose his seniority
    // among equals.
    _data.Run("INSERT INTO score VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET score = ?3, tie = ?4, result = ?5",
              {LeaderboardUtility::GetLeaderboardId(&board, date), owner, std::to_string(score),
               std::to_string(LeaderboardUtility::GetLeaderboardTieBreaker(&board, result)), TextOf(result)});
}

/// By its id, whatever that would say of another board.
static std::optional<DateTime> StartOfCycle(const LeaderboardData& board, const std::string& id) {
    int month = 0, day = 0, year = 0, end = 0;
    // The rest of the id must be month, day and year and nothing more: a board "abc" reads
    // "abc-3-15-2024" as 15 March 2024. The length is compared because sscanf would accept text
    // after the year.
    const bool isItsOwn = id.starts_with(board._guid + "-") &&
                          std::sscanf(id.c_str() + board._guid.size(), "-%d-%d-%d%n", &month, &day, &year, &end) == 3 &&
                          board._guid.size() + size_t(end) == id.size();
    return isItsOwn ? std::optional(DateTime::Of(year, month, day)) : std::nullopt;
}

void Leaderboards::ForgetPaidCycles() const {
    const std::vector<Database::Row> cycles = _data.Run("SELECT DISTINCT board FROM score");
    for (const LeaderboardData* board : AllRecords<LeaderboardData>()) {
        if (board->_rewardCycleType == LeaderboardCycleType::NeverReset)
            continue;
        // The last ended reward cycle can still be claimed, so the scores it is paid from must
        // stay. If score cycles begin on the 1st, 8th and 15th and the 8th is being paid, only the
        // one from the 1st goes.
        const DateTime paying = LeaderboardUtility::GetLeaderboardStartDate(
            board, LeaderboardUtility::GetPreviousLeaderboardRewardStartDate(board, UnixTimeUtility::NowDateTime()));
        // An id of another board has no start here and is passed over.
        for (const Database::Row& cycle : cycles)
            if (const auto start = StartOfCycle(*board, cycle[0]); start && *start < paying)
                _data.Run("DELETE FROM score WHERE board = ?", {cycle[0]});
    }
}

UserLeaderboard& Leaderboards::EditBoardOf(Caller& player, const LeaderboardData& board, DateTime date) {
    UserLeaderboard& own = player.Account.LeaderboardInfo.Edit().Leaderboards[board._guid];
    // A new entry gets the stamp that a claim in this date's cycle would leave.
    if (own.LeaderboardDataId.empty()) {
        own.LeaderboardDataId = board._guid;
        own.LastClaimedRewardDateTime =
            UnixTimeUtility::ToUnixTime(LeaderboardUtility::GetLeaderboardRewardStartDate(&board, date));
    }
    return own;
}

LootBoxData* Leaderboards::ClaimPrize(Caller& player, const LeaderboardData& board, LeaderboardResult& ended) {
    const int rank = LeaderboardUtility::RewardRankEarned(player.Account, &board, &ended);
    const PrizeTierData* tier = nullptr;
    // Without an entry in the ended cycle the number of entries is given as 0.
    const int index = LeaderboardUtility::GetPrizeTierIndex(board._prizeTiers, rank,
                                                            ended.UserEntry ? ended.UserEntry->TotalEntries : 0, &tier);
    // A tier without a loot box is no prize: no rank is noted and no quest counted.
    if (!tier || !tier->_lootBox.Data())
        return nullptr;
    ended.ClaimPrizeRank = rank;
    player.Did({AchievementCalculationType::LeaderboardClaims, 1, board._guid});
    // Quests count tiers from the bottom: of 5 tiers, index 0 counts as 5 and index 4 as 1.
    player.Did({AchievementCalculationType::LeaderboardPrizeTierAchieved, int(board._prizeTiers.size()) - index, board._guid});
    return tier->_lootBox;
}

/// Others meet the squad of the last fight in the arena, won or lost; elsewhere a row shows the run that earned its score.
static bool ShowsLastBattle(const LeaderboardData& board) {
    return board._leaderboardCalculationType == LeaderboardCalculationType::RankJump ||
           board._leaderboardCalculationType == LeaderboardCalculationType::PvPBanners;
}

static int ScoreAfter(const LeaderboardData& board, int before, int earned) {
    switch (board._leaderboardScoreSetType) {
    // The sum stops at the limit of an int instead of wrapping. With 120 held and 90 earned,
    // Increment gives 210, Set 90, and Best 90 on an ascending board but 120 on another.
    case LeaderboardScoreSetType::Increment: AddSaturating(earned, before); return earned;
    case LeaderboardScoreSetType::Best:
        return board._leaderboardSortType == LeaderboardSortType::Ascending ? std::min(before, earned) : std::max(before, earned);
    case LeaderboardScoreSetType::Set: break;
    }
    return earned;
}

Shared<LeaderboardEntry> Leaderboards::Count(Caller& player, const LeaderboardData& board, DateTime date,
                                             const BattleResult& result) const {
    const std::string owner = LeaderboardUtility::GetOwnerIdForLeaderboard(player.Account, &board);
    // Without an owner there is no row to write, and the account's entry is left alone.
    if (owner.empty())
        return nullptr;
    const DateTime now = UnixTimeUtility::NowDateTime();
    const std::vector<Place> before = Ranking(board, date);
    // This points into the ranking from before the battle, which therefore has to outlive the
    // update.
    const auto held = std::ranges::find(before, owner, &Place::Owner);
    const bool hasWon = result.Result != BattleProgressState::NotCompleted;
    const bool isLate = LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(player.Account, &board) <= 0;
    UserLeaderboard& own = EditBoardOf(player, board, date);
    // A battle that is late or lost where only victories count uses up no attempt and changes no
    // score. On a board that shows the last battle it still replaces the squad of somebody who has
    // a place.
    if (!isLate && (hasWon || !board._onlyAllowScoreOnVictory)) {
        // Attempts are counted by the day: the first one after midnight starts again from 0.
        if (own.LastDailyScoreReset < UnixTimeUtility::ToUnixTime(now.Date()))
            own.TotalDailyScoreAttempts = 0;
        own.LastDailyScoreReset = UnixTimeUtility::ToUnixTime(now);
        own.TotalDailyScoreAttempts++;
        const int earned = LeaderboardUtility::GetLeaderboardScoreFromBattleResult(&board, result);
        const int score = held == before.end() ? earned : ScoreAfter(board, held->Score, earned);
        // An unchanged score leaves the row alone, so a weaker run doesn't replace the one that
        // earned the score.
        if (held == before.end() || score != held->Score || ShowsLastBattle(board))
            Put(board, date, owner, score, result);
    } else if (held != before.end() && ShowsLastBattle(board))
        Put(board, date, owner, held->Score, result);

    // The board is ranked again, since the new score may have moved the owner. He can still be
    // missing if he had no row and this battle didn't count.
    const std::vector<Place> after = Ranking(board, date);
    const size_t place = size_t(std::ranges::find(after, owner, &Place::Owner) - after.begin());
    if (place == after.size())
        return nullptr;
    auto entry = std::make_shared<LeaderboardEntry>(EntryAt(board, date, after, place));
    // The best rank is the lowest number: after 12 and 7 it is 7, and a later 9 leaves it so.
    // Below 1 there is none yet.
    own.HighestRankSinceLastClaim =
        own.HighestRankSinceLastClaim < 1 ? entry->Rank : std::min(own.HighestRankSinceLastClaim, entry->Rank);
    return entry;
}
