#pragma once
#include "engine/base/Nullable.h"
#include "model/characters/EquipmentSlotType.h"

/// A board of powerstones, as far as one character has filled it.
struct ModBoard {
    RECORD(ModBoard)
    std::string ModBoardDataId;
    int ModBoardLevel = 1;
    std::vector<int> EquippedMods;  // by slot
};
DICTIONARY(StringModBoardDictionary, std::string, ModBoard)

/// A character that the player has, or collects shards for.
struct Character {
    RECORD(Character)
    std::string UnitDataID;
    int CurrentTier = 0;
    bool IsUnlocked = true;
    int ShardProgress = 0;
    int CurrentLevel = 1;
    int XPProgress = 0;
    std::string CurrentModBoard;
    EquipmentSlotTypeStringDictionary Equipment;
    Nullable<StringIntDictionary> AbilityUpgrades;
    StringModBoardDictionary ModBoards;
    std::string ExpeditionId;
    std::string SkinId;
    bool IsNPC = false;  // made by the client for a battle or a display; never stored
};
