/*
 * Names the gear slots, fixes the order for visiting them and declares dictionaries keyed by slot.
 */
#pragma once
#include "model/data/Dictionaries.h"

// LimitBreak leaves a gap after 4, so loop over EQUIPMENT_SLOTS instead of counting up values.
ENUM(EquipmentSlotType, Head, Body, Legs, Weapon, Accessory, LimitBreak = 99)
/// In the order in which rules visit them.
inline constexpr EquipmentSlotType EQUIPMENT_SLOTS[] = {
    EquipmentSlotType::Head,   EquipmentSlotType::Body,      EquipmentSlotType::Legs,
    EquipmentSlotType::Weapon, EquipmentSlotType::Accessory, EquipmentSlotType::LimitBreak,
};

DICTIONARY(EquipmentSlotTypeStringDictionary, EquipmentSlotType, std::string)
DICTIONARY(EquipmentSlotTypeIntFloatDictionary, EquipmentSlotType, IntFloatDictionary)
