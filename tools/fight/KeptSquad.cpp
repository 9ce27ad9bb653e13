/*
 * Reads the squads that a campaign run has left in a folder, one text file for each battle, and
 * turns them into parameters for battles. ReadAll follows the campaign's worlds and battles and
 * has Read take in each file that exists; Start and Describe then work with any list of heroes,
 * not just the kept one.
 */
#include "tools/fight/KeptSquad.h"
#include "battle/session/BattleStartParameters.h"
#include "engine/base/Json.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/squads/FormationData.h"
#include "model/units/UnitData.h"
#include <fstream>

// Gives an empty string at the end of the file, just as for an empty line.
static std::string NextLine(std::istream& file) {
    std::string line;
    std::getline(file, line);
    return line;
}

static KeptSquad Read(BattleData* battle, std::istream& file) {
    KeptSquad kept{.Battle = battle};
    // An empty first line stands for no formation, which stays null. The three reads must keep
    // this order, as lines have no labels.
    if (const std::string formation = NextLine(file); !formation.empty())
        kept.Formation = Records().Get<FormationData>(formation);
    kept.Squad = FromJson<KeptSquad::Heroes>(NextLine(file));
    kept.Bench = FromJson<KeptSquad::Heroes>(NextLine(file));
    return kept;
}

std::vector<KeptSquad> KeptSquad::ReadAll(const std::string& folder) {
    std::vector<KeptSquad> all;
    for (const WorldData* world : Records().Globals()->_mainCampaign->_worlds)
        for (BattleData* battle : world->_battles)
            if (std::ifstream file{folder + "/" + battle->_guid + ".txt"})
                all.push_back(Read(battle, file));
    if (all.empty())
        throw std::invalid_argument(folder + " has no squads; autoplay --campaign --squads keeps them");
    return all;
}

// The formation remains that of the kept squad, while the main tank is chosen anew among those
// given. The seed is left to the caller.
BattleStartParameters KeptSquad::Start(const Heroes& squad) const {
    return {.BattleData = Battle,
            .PlayerComp = {squad},
            .SquadFormations = {Formation},
            .MainTank = ClientCharacterUtility::GetMainTank(squad)};
}

std::string KeptSquad::Describe(const Heroes& squad) {
    std::string text;
    for (const Shared<Character>& hero : squad)
        text += Format("{0}{1} {2}{3}", text.empty() ? "" : ", ", CharacterUtils::GetUnitData(hero.get())->_name,
                       hero->CurrentLevel, hero->CurrentTier > 1 ? Format(" ({0} stars)", hero->CurrentTier) : "");
    return text;
}
