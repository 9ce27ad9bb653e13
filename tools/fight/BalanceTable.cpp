#include "tools/fight/BalanceTable.h"
#include "characters/ClientCharacterUtility.h"
#include "engine/base/Json.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/squads/FormationData.h"
#include "model/units/UnitData.h"
#include "tools/fight/Fight.h"
#include <fstream>
#include <sstream>

static constexpr int LEVELS_BEHIND = 3;

struct Tally {
    int Wins = 0, Stars = 0;
    std::vector<float> Seconds;  // of the wins, shortest first
};

static BattleStartParameters ReadSquad(BattleData* battle, std::istream& file) {
    std::string formation;
    std::getline(file, formation);
    return {.BattleData = battle,
            .PlayerComp = {FromJson<std::vector<Shared<Character>>>((std::ostringstream() << file.rdbuf()).str())},
            .SquadFormations = {formation.empty() ? nullptr : Records().Get<FormationData>(formation)}};
}

static Tally Measure(Fight& fight, BattleStartParameters params, int seeds) {
    params.MainTank = ClientCharacterUtility::GetMainTank(params.PlayerComp.front());
    Tally tally;
    for (params.RandomSeed = 1; params.RandomSeed <= seeds; params.RandomSeed++) {
        const BattleResult& result = fight.Play(std::make_shared<BattleStartParameters>(params));
        if (result.Result == BattleProgressState::NotCompleted)
            continue;
        tally.Wins++;
        tally.Stars += int(result.Result);
        tally.Seconds.push_back(result.TimeToCompletion);
    }
    std::ranges::sort(tally.Seconds);
    return tally;
}

static BattleStartParameters Behind(BattleStartParameters params) {
    for (Shared<Character>& hero : params.PlayerComp.front()) {
        auto weaker = std::make_shared<Character>(Cloned(*hero));
        weaker->CurrentLevel = std::max(1, hero->CurrentLevel - LEVELS_BEHIND);
        hero = weaker;
    }
    return params;
}

static std::string Row(Fight& fight, const BattleStartParameters& params, int seeds) {
    std::string names;
    for (const Shared<Character>& hero : params.PlayerComp.front())
        names += Format("{0}{1} {2}{3}", names.empty() ? "" : ", ", CharacterUtils::GetUnitData(hero.get())->_name,
                        hero->CurrentLevel, hero->CurrentTier > 1 ? Format(" ({0} stars)", hero->CurrentTier) : "");
    const Tally tally = Measure(fight, params, seeds);
    const std::string wins = tally.Wins == 0 ? " | "
                                             : Format("{0:F0} to {1:F0} | {2:F1}", tally.Seconds.front(), tally.Seconds.back(),
                                                      float(tally.Stars) / float(tally.Wins));
    return Format("| {0} | {1} | {2} | {3} | {4} |\n", params.BattleData->_name, names, tally.Wins, wins,
                  Measure(fight, Behind(params), seeds).Wins);
}

std::string BalanceTable::Write(Fight& fight, const std::string& folder, int seeds) {
    std::string table = Format("| battle | squad | wins of {0} | seconds of a win | its stars | wins {1} levels lower |\n"
                               "|---|---|---|---|---|---|\n",
                               seeds, LEVELS_BEHIND);
    for (const WorldData* world : Records().Globals()->_mainCampaign->_worlds)
        for (BattleData* battle : world->_battles)
            if (std::ifstream file{folder + "/" + battle->_guid + ".txt"})
                table += Row(fight, ReadSquad(battle, file), seeds);
    return table;
}
