/*
 * Finds mods by a linear search that skips null entries and gives null without a match.
 */
#include "model/ModInventory.h"

JSON_NAMESPACE("Common.Account")
FIELDS(ModInventory, UniqueModId, AllMods)

Shared<Mod> ModInventory::GetMod(int id) const {
    for (auto& mod : AllMods)
        if (mod && mod->ModId == id)
            return mod;
    return nullptr;
}
