/*
 * Names the gear slots, LimitBreak standing apart at 99, and dictionaries keyed by them.
 */
#pragma once
#include "model/Dictionaries.h"

ENUM(EquipmentSlotType, Head, Body, Legs, Weapon, Accessory, LimitBreak = 99)

DICTIONARY(EquipmentSlotTypeStringDictionary, EquipmentSlotType, std::string)
DICTIONARY(EquipmentSlotTypeIntFloatDictionary, EquipmentSlotType, IntFloatDictionary)
