#include "server/DailyDungeon.h"
#include "engine/base/Random.h"
#include "model/battle/BattleData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/DailyDungeonUtility.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardData.h"
#include "model/time/UnixTimeUtility.h"
#include "server/ArenaLadder.h"
#include "server/GameServer.h"

static constexpr double HOUR = 3600, SECONDS_A_FLOOR = 35;
static constexpr int WEAKEST_FLOOR = 9, STRONGEST_FLOOR = 27;  // on a good day

static const LeaderboardData* Ladder() { return Records().Globals()->_dailyDungeonLeaderboard; }

void DailyDungeon::CatchUp() const {
    if (!Ladder() || !Ladder()->_generateFakeEntries)
        return;
    for (int daysAgo : {1, 0})  // yesterday's ladder pays today
        SendGuilds(UnixTimeUtility::Today().AddDays(-daysAgo));
}

/// As deep as their place in the arena promises, more or less.
void DailyDungeon::SendGuilds(DateTime day) const {
    const LeaderboardData& arena = *Records().Globals()->_pvpArenaLeaderboard.Data();
    const double start = UnixTimeUtility::ToUnixTime(day), now = UnixTimeUtility::Now();
    std::vector<Leaderboards::Place> guilds = _server.Boards.Ranking(arena, UnixTimeUtility::NowDateTime());
    std::erase_if(guilds, [&](const Leaderboards::Place& place) { return !ArenaLadder(_server).IsMadeUp(place.Owner); });
    const std::vector<Leaderboards::Place> known = _server.Boards.Ranking(*Ladder(), day);
    for (size_t i = 0; i < guilds.size(); i++) {
        const std::string& owner = guilds[i].Owner;
        if (std::ranges::count(known, owner, &Leaderboards::Place::Owner))
            continue;
        Random random(DailyDungeonUtility::SeedOf(day) + int(std::hash<std::string>()(owner) % 100'000));
        const double cameBack = start + random.NextDouble() * 24 * HOUR;
        if (cameBack > now)
            continue;
        const double strength = 1 - double(i) / double(guilds.size());
        const double floors = WEAKEST_FLOOR + strength * (STRONGEST_FLOOR - WEAKEST_FLOOR);
        BattleResult run = Cloned(*_server.Boards.ResultOf(arena, UnixTimeUtility::NowDateTime(), owner));
        run.BattleId = Records().Globals()->_dailyDungeon._guid;
        run.LeaderboardScore = RoundToInt(floors * (0.6 + 0.4 * random.NextDouble()));
        run.TimeToCompletion = run.LeaderboardScore * SECONDS_A_FLOOR * (0.8 + 0.4 * random.NextDouble());
        run.TimeCompleted = cameBack;
        _server.Boards.Put(*Ladder(), day, owner, run.LeaderboardScore, run);
    }
}

int DailyDungeon::Begin(const Caller& player) const {
    const DateTime today = UnixTimeUtility::Today();
    _server.Data.Run("INSERT OR REPLACE INTO dungeon_run VALUES (?, ?)",
                     {player.Account.Id, std::to_string(ToLong(UnixTimeUtility::ToUnixTime(today)))});
    return DailyDungeonUtility::SeedOf(today);
}

DateTime DailyDungeon::DayOfRun(const Caller& player) const {
    const auto begun = _server.Data.Run("SELECT day FROM dungeon_run WHERE account = ?", {player.Account.Id});
    return begun.empty() ? UnixTimeUtility::Today() : UnixTimeUtility::FromUnixTime(std::stod(begun[0][0]));
}

void AddDailyDungeonCalls(GameServer& server) {
    server.Data.Run("CREATE TABLE IF NOT EXISTS dungeon_run (account TEXT PRIMARY KEY, day INTEGER) WITHOUT ROWID");
    server.Modes[BattleType::DailyDungeon] = {
        .RequireOpen = [](const Caller& player, auto&,
                          auto&) { player.RequireFeature(&FeatureUnlockGlobalsData::_dailyDungeon); },
        .Seed = [&server](const Caller& player) { return DailyDungeon(server).Begin(player); }};
}
