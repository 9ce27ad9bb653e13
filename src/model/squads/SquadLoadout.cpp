/*
 * Registers the fields of a squad's loadout, which names its characters, tactics and formation by
 * id, and of the titled tabs that group such loadouts.
 */
#include "model/squads/SquadLoadout.h"

FIELDS(SquadLoadout, CharactersIds, TacticsId, FormationId)
FIELDS(SavedSquadTab, TabTitle, SquadLoadoutList)
