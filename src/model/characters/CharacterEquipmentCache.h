#pragma once
#include "model/characters/EquipmentSlotType.h"

struct Character;
struct CharacterClassData;
struct EquipmentData;

/// The gear that each class may wear, by slot, from the lowest tier to the highest.
struct CharacterEquipmentCache {
    /// Makes it ahead of the first question.
    static void UpdateEquipmentCache();
    static const std::vector<EquipmentData*>& GetEquipmentForCharacter(const CharacterClassData* characterClass,
                                                                       EquipmentSlotType slotType);
    static const std::vector<EquipmentData*>& GetEquipmentForCharacter(const Character* character, EquipmentSlotType slotType);
    /// What a generic piece stands for with this character; any other is itself.
    static EquipmentData* GetEquipmentForGeneric(const Character* character, EquipmentData* genericEquipment);
    static EquipmentData* GetNextBestEquipment(const Character* character, EquipmentSlotType slot);
};
