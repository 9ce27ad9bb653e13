#pragma once
#include "engine/base/Fields.h"

ENUM(CraftItemCategory, Common, Uncommon, Rare, Raid, ClassRare, SpecialtyRare, Mod)
ENUM(CraftItemFamily, HeavyMaterial, LightMaterial, MagicMaterial, Threads, Feathers, Beads, Shards, Nature, Oils, MonsterParts,
     Gems, Metals, Pelts, Remedies, Machinery, Wood, Texts, Raid, ClassRare, SpecialtyRare, Mod)

DICTIONARY(CraftItemCategoryStringDictionary, CraftItemCategory, std::string)
DICTIONARY(CraftItemFamilyStringDictionary, CraftItemFamily, std::string)
