#pragma once
#include "model/data/Dictionaries.h"

/// How much the player has, by record id.
struct UserInventory {
    RECORD(UserInventory)
    StringIntDictionary Items;
};
