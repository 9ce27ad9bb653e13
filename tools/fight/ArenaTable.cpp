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
    const int reach = Records().Get<PvPGlobalsData>()->_matchmakingMaxRankDisparity;
    ManyFights fights(fight);
    struct Stay {
        int Fights = 0, Wins = 0, Lowest = INT_MAX, Highest = 0;
        float Seconds = 0;
    };
    /// Everybody whom a squad may be offered at this place.
    auto stayAt = [&](int level, int place) {
        std::vector<const ManyFights::Tally*> tallies;
        Stay stay;
        for (int other = std::max(0, place - reach); other <= std::min(place + reach, int(rivals.size()) - 1); other++) {
            BattleStartParameters params = SquadOf(level);
            params.PvPMatchInfo = rivals[other];
            tallies.push_back(&fights.Plan(params, Fight::Hand::Autoplay, seeds));
            const int theirs = rivals[other]->BattleResult->CharacterResults[0].Character->CurrentLevel;
            stay.Lowest = std::min(stay.Lowest, theirs);
            stay.Highest = std::max(stay.Highest, theirs);
        }
        fights.Play();
        for (const ManyFights::Tally* tally : tallies) {
            stay.Fights += seeds;
            stay.Wins += tally->Wins;
            stay.Seconds += tally->MeanSeconds() * float(tally->Wins);
        }
        return stay;
    };
    std::string table = "| level | comes to rest at | rivals of levels | wins there | in seconds |\n|---|---|---|---|---|\n";
    for (int level : {7, 10, 14, 20}) {
        int best = 0, foot = int(rivals.size()) - 1;
        while (best < foot) {
            const int middle = (best + foot) / 2;
            const Stay stay = stayAt(level, middle);
            if (2 * stay.Wins >= stay.Fights)
                foot = middle;
            else
                best = middle + 1;
        }
        const Stay stay = stayAt(level, best);
        table += Format("| {0} | {1} | {2} to {3} | {4} of {5} | {6:F0} |\n", level, best + 1, stay.Lowest, stay.Highest,
                        stay.Wins, stay.Fights, stay.Seconds / float(std::max(1, stay.Wins)));
    }
    return table;
}
