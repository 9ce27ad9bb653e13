#pragma once
#include "engine/base/Common.h"

struct Character;
struct FormationData;
struct SquadLoadout;
struct TacticsData;

/// The heroes of one squad by slot; nothing for a slot that is empty.
using SquadMembers = std::vector<Shared<Character>>;

/// Whoever has chosen the squads for a battle: a setup screen, or the game by itself.
struct ICombatConfigPanel {
    virtual ~ICombatConfigPanel() = default;

    virtual Shared<Character> GetMainTank() const = 0;
    virtual std::vector<SquadMembers> GetSquads() const = 0;
    /// Those whom the server is told of.
    virtual std::vector<Shared<Character>> GetCharacters() const = 0;
    /// By squad; nothing for one without.
    virtual std::vector<FormationData*> GetSquadFormations() const = 0;
    virtual std::vector<TacticsData*> GetSquadTactics() const = 0;
    virtual void ApplySquadLoadout(int squadIndex, const SquadLoadout& loadout) = 0;
    virtual void Back() = 0;
};
