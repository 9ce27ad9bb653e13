/*
 * Names the kinds of creatures that the tavern book sorts units into, None for those outside it,
 * and maps a kind to a string.
 */
#pragma once
#include "engine/base/Fields.h"

ENUM_IN("QLV.Units", BestiaryTypes, None, Miscellaneous, Orcs, ForestCritters, DesertMonstrosities, SandFiends, Goblins,
        CaveDwellers, Merfolk, DeepSeaCreatures, Ghouls, Skeletons, ArcticSpirits, SnowLegion, Demons, FireElementals, Dwarves,
        MountainCritters, WonderlandResidents, Supernaturals)

DICTIONARY(TavernBookBestiaryTypeStringDictionary, BestiaryTypes, std::string)
