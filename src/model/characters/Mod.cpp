/*
 * Lists the fields that a stone is serialised with.
 */
#include "model/characters/Mod.h"

JSON_NAMESPACE("Common.Account")
FIELDS(Mod, ModId, ModDataId, PrimaryStatModifierIndex, SubStats, CharacterEquipped, ModBoardEquipped, Locked)
