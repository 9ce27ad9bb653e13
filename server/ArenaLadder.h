#pragma once
#include "engine/base/Fields.h"

class GameServer;
struct BattleResult;
struct Character;
struct DateTime;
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

    /// As a player would have him by that level.
    static Shared<Character> HeroOf(const UnitData& unit, int level);
    /// What others see and meet of a guild: all that counts in a fight.
    static BattleResult RecordOf(const UserAccount& guild, const std::vector<Shared<Character>>& squad);

private:
    struct Entry {
        std::string Owner;
        Shared<BattleResult> Squad;
        int Power = 0;
    };

    std::vector<Entry> MakeGuilds() const;
    std::vector<Entry> Read(DateTime day) const;
    void Write(DateTime day, const std::vector<Entry>& ladder) const;
    void EarnBanners(DateTime day, const std::vector<Entry>& ladder) const;

    GameServer& _server;
};
