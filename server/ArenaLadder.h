#pragma once
#include "engine/base/Fields.h"
#include <functional>

class GameServer;
class Random;
struct BattleResult;
struct Character;
struct DateTime;
struct LeaderboardData;
struct Neighbour;
struct UnitData;
struct UserAccount;

/// The arena's ladder. It is never empty: guilds that nobody plays stand on it, from beginners at its foot to masters at the top.
/// At midnight each entry is challenged by the one below, and the stronger one stands above.
class ArenaLadder {
public:
    explicit ArenaLadder(GameServer& server)
        : _server(server) {}

    /// Brings the arena's boards to this day. Before anything is asked of them.
    void CatchUp() const;

    /// A tank, a healer and two who strike, at most one of them epic.
    static std::vector<const UnitData*> ChooseHeroes(int level, Random& random);
    /// Whether nobody plays it.
    bool IsMadeUp(const std::string& owner) const;

    /// How a guild fares in another battle: fills in its run, and answers its score. `strength`: by its place here, up to 1.
    using Run = std::function<int(BattleResult& run, double strength, Random& random)>;
    /// Each guild that nobody plays fights once for that board's cycle, at an hour of its own; those whose hour has come are
    /// there.
    void SendGuilds(const LeaderboardData& board, double start, double hours, int seed, const Run& fight) const;

    /// What others see and meet of a guild: all that counts in a fight.
    static BattleResult RecordOf(const UserAccount& guild, const std::vector<Shared<Character>>& squad);

private:
    struct Entry {
        std::string Owner;
        Shared<BattleResult> Squad;
        int Power = 0;
    };

    /// The strongest first.
    std::vector<Entry> MakeGuilds() const;
    Entry MakeGuild(size_t index) const;
    Entry Admit(const Neighbour& neighbour) const;
    static Entry Enter(const std::string& owner, const UserAccount& guild, const std::vector<Shared<Character>>& squad,
                       Random& random);
    std::vector<Entry> Read(DateTime day) const;
    void Write(DateTime day, const std::vector<Entry>& ladder) const;
    void EarnBanners(DateTime day, const std::vector<Entry>& ladder) const;

    GameServer& _server;
};
