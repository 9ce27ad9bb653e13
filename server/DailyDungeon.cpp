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

static constexpr double SECONDS_A_FLOOR = 35;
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
    ArenaLadder(_server).SendGuilds(*Ladder(), UnixTimeUtility::ToUnixTime(day), 24, DailyDungeonUtility::SeedOf(day),
                                    [](BattleResult& run, double strength, Random& random) {
                                        const double floors = WEAKEST_FLOOR + strength * (STRONGEST_FLOOR - WEAKEST_FLOOR);
                                        run.LeaderboardScore = RoundToInt(floors * (0.6 + 0.4 * random.NextDouble()));
                                        run.TimeToCompletion =
                                            run.LeaderboardScore * SECONDS_A_FLOOR * (0.8 + 0.4 * random.NextDouble());
                                        return run.LeaderboardScore;
                                    });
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
