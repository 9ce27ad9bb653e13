#pragma once
#include <string_view>

/// The tags that units bear and filters ask for. Upper and lower case are the same.
namespace UnitTags {
inline constexpr std::string_view BOSS = "boss";
inline constexpr std::string_view SUMMON = "summon";
inline constexpr std::string_view ENEMY = "enemy";
inline constexpr std::string_view MECHANICAL = "mechanical";
inline constexpr std::string_view SKELETON_KING = "Skeleton King";
inline constexpr std::string_view TENTACLE = "tentacle";
inline constexpr std::string_view KRAKEN = "kraken";
inline constexpr std::string_view IGNORE = "ignore";
inline constexpr std::string_view HEALER = "healer";
inline constexpr std::string_view FRIENDLY = "friendly";
inline constexpr std::string_view NECROSUMMON = "necrosummon";
inline constexpr std::string_view TREASURE_CHEST = "treasure_chest";
inline constexpr std::string_view WATER_SUMMON_HACHLING = "water_summon_hachling";
inline constexpr std::string_view WATER_SUMMON_SNAKE = "water_summon_snake";
inline constexpr std::string_view CRYPT_TOMESTONE_SKELETON = "crypt_tomestone_skeleton";
inline constexpr std::string_view GOBLIN = "goblin";
inline constexpr std::string_view ICE_DRAGON = "Ice Dragon";
inline constexpr std::string_view LICH_KING = "Lich King";
inline constexpr std::string_view SAPLING = "sapling";
inline constexpr std::string_view SPIRITWOLF = "spiritwolf";
inline constexpr std::string_view TOTEM = "totem";
inline constexpr std::string_view SKELETON_KING_MINION = "skeleton_king_minion";
inline constexpr std::string_view MIMIC_MAIN = "mimic_main";
inline constexpr std::string_view RANGED_GUILDIE = "ranged_guildie";
inline constexpr std::string_view MELEE_GUILDIE = "melee_guildie";
inline constexpr std::string_view GOLEM = "golem";
inline constexpr std::string_view DPSMED_CHAL_KILL = "dpsmed_chal_kill";
inline constexpr std::string_view TOMBSTONE = "tombstone";
inline constexpr std::string_view DEMON = "demon";
inline constexpr std::string_view DEMON_WARDEN = "demon_warden";
inline constexpr std::string_view DEMON_WARDEN_PET = "demon_warden_pet";
inline constexpr std::string_view DEMON_WARDEN_CAGE = "demon_warden_cage";
inline constexpr std::string_view ELEMENTAL = "elemental";
inline constexpr std::string_view SLAG_PALADIN = "slag_paladin";
inline constexpr std::string_view WORLD7_ENEMY = "world7_enemy";
inline constexpr std::string_view ELEMENTAL_SPRITE = "elemental_sprite";
inline constexpr std::string_view SLAG_PALADIN_FISSURE = "slag_paladin_fissure";
inline constexpr std::string_view DEMON_WARDEN_CAGE_01 = "demon_warden_cage_01";
inline constexpr std::string_view DEMON_WARDEN_CAGE_02 = "demon_warden_cage_02";
inline constexpr std::string_view DEMON_WARDEN_CAGE_03 = "demon_warden_cage_03";
inline constexpr std::string_view DEMON_WARDEN_CAGE_04 = "demon_warden_cage_04";
inline constexpr std::string_view ELEMENTAL_LAVAPLANT = "elemental_lavaplant";
inline constexpr std::string_view REDCHAL_ANUBIS = "redchal_anubis";
inline constexpr std::string_view REDCHAL_ANUBISTOTEM = "redchal_anubistotem";
inline constexpr std::string_view REDCHAL_BUG = "redchal_bug";
inline constexpr std::string_view LIEUTENANT = "lieutenant";
inline constexpr std::string_view LIEUTENANT_2 = "lieutenant_2";
inline constexpr std::string_view LIEUTENANT_3 = "lieutenant_3";
inline constexpr std::string_view LIEUTENANT_4 = "lieutenant_4";
}  // namespace UnitTags
