#include "battle_setup/rules/SquadLoadout.h"

FIELDS(SquadLoadout, CharactersIds, TacticsId, FormationId)
FIELDS(SavedSquadTab, TabTitle, SquadLoadoutList)
