#pragma once
#include "engine/base/Common.h"
#include <string>
#include <vector>

struct BattleData;
struct BattleStartParameters;
struct Character;
struct FormationData;

/// With whom a player first came to a battle, as `autoplay --campaign --squads` keeps it: BATTLE.txt has a line for the
/// formation, one for the squad and one for those who stayed at home.
struct KeptSquad {
    using Heroes = std::vector<Shared<Character>>;

    BattleData* Battle = nullptr;
    FormationData* Formation = nullptr;
    Heroes Squad, Bench;

    /// Those of the story's battles that the folder has, in the story's order. Throws if it has none.
    static std::vector<KeptSquad> ReadAll(const std::string& folder);

    BattleStartParameters Start(const Heroes& squad) const;
    /// "Brannoc 1, Isolde 1 (2 stars)"
    static std::string Describe(const Heroes& squad);
};
