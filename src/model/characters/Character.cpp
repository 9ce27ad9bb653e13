/*
 * Lists the fields with which characters and their boards are serialized, leaving `IsNPC` out of
 * the JSON.
 */
#include "model/characters/Character.h"

JSON_NAMESPACE("Common.Account")
FIELDS(ModBoard, ModBoardDataId, ModBoardLevel, EquippedMods)
FIELDS(Character, UnitDataID, CurrentTier, IsUnlocked, ShardProgress, CurrentLevel, XPProgress, CurrentModBoard, Equipment,
       AbilityUpgrades, ModBoards, ExpeditionId, SkinId, IsNPC)
NOT_IN_JSON(Character, IsNPC)
