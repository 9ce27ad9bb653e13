#pragma once
#include "model/pvp/LeaderboardResult.h"
#include "model/time/DateTime.h"
#include "server/Database.h"

class Caller;
struct BattleResult;
struct LeaderboardData;
struct LootBoxData;
struct UserLeaderboard;

/// The scores of every board's cycles, each with the battle that earned it. Ranks follow from the scores.
class Leaderboards {
public:
    struct Place {
        std::string Owner;
        int Score = 0;
    };

    explicit Leaderboards(Database& data);

    /// The best first.
    std::vector<Place> Ranking(const LeaderboardData& board, DateTime date) const;
    /// The first `limit`, and the entry of `owner`, if he has one.
    LeaderboardResult View(const LeaderboardData& board, DateTime date, const std::string& owner, int limit) const;
    Shared<BattleResult> ResultOf(const LeaderboardData& board, DateTime date, const std::string& owner) const;

    /// Gives `owner` this score, whatever he had.
    void Put(const LeaderboardData& board, DateTime date, const std::string& owner, int score, const BattleResult& result) const;

    /// What the battle earns there by the board's rules. Answers the player's entry, if he has one afterwards.
    Shared<LeaderboardEntry> Count(Caller& player, const LeaderboardData& board, DateTime date, const BattleResult& result) const;
    /// What he has earned in a cycle that is over, or nothing. Quests count it as claimed.
    static LootBoxData* ClaimPrize(Caller& player, const LeaderboardData& board, LeaderboardResult& ended);
    /// Nothing has been earned there before the first time.
    static UserLeaderboard& EditBoardOf(Caller& player, const LeaderboardData& board, DateTime date);

    /// Those from before the cycle that pays now. An event's board stays, since it pays whoever comes back.
    void ForgetPaidCycles() const;

private:
    LeaderboardEntry EntryAt(const LeaderboardData& board, DateTime date, const std::vector<Place>& ranking, size_t index) const;

    Database& _data;
};
