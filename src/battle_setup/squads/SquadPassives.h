#pragma once
#include "battle_setup/squads/ICombatConfigPanel.h"

namespace SquadPassives {

/// What the abilities of the heroes' third tier add up to, stat by stat: " HP + 20%  ATK + 5% ".
std::string Describe(const SquadMembers& squad);

}  // namespace SquadPassives
