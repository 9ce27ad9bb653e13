/*
 * Enumerations that sort characters by how they fight; in a requirement Any means no restriction,
 * and the table of category icons has no row for it.
 */
#pragma once
#include "engine/base/Fields.h"

ENUM(ClassRoleType, Tank, Support, Damage, Any)
ENUM(ClassRangeType, Melee, Ranged)
ENUM(ClassDamageType, Physical, Magical, Any)
ENUM(ClassCategoryType, PhysicalRanged, MagicalRanged, Support, HeavyMelee, MediumMelee, LightMelee, Any)
ENUM(CharacterRarity, Common, Epic, Uncommon, Rare)
ENUM(CharacterBaseClass, None, Fencer, Lancer, SwordMaster, Fighter, Rogue, Monk, Gunslinger, Machinist, Archer, Warlock = 10,
     Mage, Chemist, Druid, Priest, Knight, Warrior, Defender, Cardmaster)
