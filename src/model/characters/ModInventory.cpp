#include "model/characters/ModInventory.h"

JSON_NAMESPACE("Common.Account")
FIELDS(ModInventory, UniqueModId, AllMods)

Shared<Mod> ModInventory::GetMod(int id) const {
    // Ids are given in rising order, so it nearly always lies where a sorted list has it.
    auto guess = std::ranges::partition_point(AllMods, [&](auto& mod) { return mod && mod->ModId < id; });
    if (guess != AllMods.end() && *guess && (*guess)->ModId == id)
        return *guess;
    for (auto& mod : AllMods)
        if (mod && mod->ModId == id)
            return mod;
    return nullptr;
}
