#include "tools/fight/ArenaTable.h"
#include "engine/base/Files.h"
#include "engine/content/Content.h"
#include "model/characters/CharacterStats.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/ArenaLadder.h"
#include "server/GameServer.h"
#include "tools/fight/ManyFights.h"

static constexpr const char* SQUAD[] = {"brannoc", "corvin", "isolde", "durgan"};

std::vector<Shared<PvPArenaMatch>> ArenaTable::Rivals() {
    GameServer server(":memory:", Neighbours(Content::FolderBesideProgram() / "neighbours.json"));
    server.MadeUpGuilds = FromJson<std::vector<std::string>>(ReadFile(Content::FolderBesideProgram() / "rivals.json"));
    ArenaLadder(server).CatchUp();
    const LeaderboardData& ladder = *Records().Globals()->_pvpArenaLeaderboard.Data();
    std::vector<Shared<PvPArenaMatch>> rivals;
    for (const auto& place : server.Boards.Ranking(ladder, UnixTimeUtility::NowDateTime())) {
        auto match = std::make_shared<PvPArenaMatch>();
        match->BattleResult = server.Boards.ResultOf(ladder, UnixTimeUtility::NowDateTime(), place.Owner);
        match->OpponentId = place.Owner;
        match->OpponentRank = int(rivals.size()) + 1;
        rivals.push_back(match);
    }
    return rivals;
}

static BattleStartParameters SquadOf(int level) {
    const auto& rules = *Records().Get<PvPGlobalsData>();
    BattleStartParameters params{.BattleData = rules._pvpBattles.list.at(0)};
    auto& squad = params.PlayerComp.emplace_back();
    for (const char* hero : SQUAD)
        squad.push_back(Neighbours::HeroOf(hero, level));
    params.SquadTactics = {rules._tacticsOptions.at(0)};
    return params;
}

std::string ArenaTable::Write(Fight& fight, int seeds) {
    const auto rivals = Rivals();
    ManyFights fights(fight);
    auto meet = [&](int level, size_t place) -> const ManyFights::Tally& {
        BattleStartParameters params = SquadOf(level);
        params.PvPMatchInfo = rivals.at(place);
        const ManyFights::Tally& tally = fights.Plan(params, Fight::Hand::Autoplay, seeds);
        fights.Play();
        return tally;
    };
    std::string table =
        Format("| level | comes to rest at | rival's level | wins there, of {0} | in seconds | wins 5 places higher | 5 "
               "lower |\n|---|---|---|---|---|---|---|\n",
               seeds);
    for (int level : {7, 10, 14, 20}) {
        size_t best = 0, foot = rivals.size() - 1;
        while (best < foot) {
            const size_t middle = (best + foot) / 2;
            if (2 * meet(level, middle).Wins >= seeds)
                foot = middle;
            else
                best = middle + 1;
        }
        const ManyFights::Tally& there = meet(level, best);
        const int wins = there.Wins;
        const float seconds = there.MeanSeconds();
        const int above = meet(level, best < 5 ? 0 : best - 5).Wins,
                  below = meet(level, std::min(best + 5, rivals.size() - 1)).Wins;
        table += Format("| {0} | {1} | {2} | {3} | {4:F0} | {5} | {6} |\n", level, best + 1,
                        rivals[best]->BattleResult->CharacterResults[0].Character->CurrentLevel, wins, seconds, above, below);
    }
    return table;
}
