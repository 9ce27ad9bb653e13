#pragma once
#include "engine/base/Common.h"
#include "engine/canvas/Controls.h"

struct BattleData;
struct Character;
struct FormationData;

/// The battles in which heroes earn the weapons that no smith can make: who fights, and how one begins.
struct WeaponQuest {
    using Squads = std::vector<std::vector<Shared<Character>>>;

    /// One for each weapon that he can earn, from the lowest tier to the highest.
    static std::vector<BattleData*> Of(const Character* seeker);
    /// The seeker leads, and whom the battle lends goes along. A place for which it has nobody stays empty.
    static Squads SquadsFor(Shared<Character> seeker, const BattleData& quest);
    static std::vector<Shared<Character>> CharactersOf(const Squads& squads);
    /// Asks the server, and goes there if that agrees. Meanwhile the button is off.
    static Task<> Begin(Ref<Button> button, BattleData* quest, Squads squads, std::vector<FormationData*> formations);
};
