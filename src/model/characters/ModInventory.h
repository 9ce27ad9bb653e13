/*
 * Holds an account's stones and numbers new ones, starting from 1.
 */
#pragma once
#include "model/characters/Mod.h"

struct ModInventory {
    RECORD(ModInventory)
    int UniqueModId = 0;  // the last one given
    std::vector<Shared<Mod>> AllMods;

    Shared<Mod> GetMod(int id) const;
    int GetNextId() { return ++UniqueModId; }
};
