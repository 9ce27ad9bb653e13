/*
 * Fills a vector of icons from a list of stones, connects their taps to the owner and finds the
 * icon that shows a given stone.
 */
#pragma once
#include "characters/cards/ModIcon.h"
#include "model/characters/Mod.h"
#include "ui/FillRows.h"

/// Lists of stones, each grown from its first icon.
namespace ModIcons {

template <class Owner>
void Fill(std::vector<Ref<ModIcon>>& icons, const std::vector<Shared<Mod>>& mods, Owner* owner, void (Owner::*onTap)(ModIcon*)) {
    FillRows(icons, mods, [&](ModIcon& icon, const Shared<Mod>& mod) {
        icon.Init(mod, true, true, false);
        icon.OnModIconPressed.AddListener(owner, onTap);
    });
    // With 3 stones and 5 icons, icons 3 and 4 are cleared. They stay in the vector, so whoever
    // walks it meets icons without a stone.
    for (size_t i = mods.size(); i < icons.size(); i++)
        icons[i]->Clear();
}

inline bool Shows(const Ref<ModIcon>& icon, int modId) { return icon && icon->Mod() && icon->Mod()->ModId == modId; }

inline ModIcon* Find(const std::vector<Ref<ModIcon>>& icons, int modId) {
    auto found = std::ranges::find_if(icons, [modId](const Ref<ModIcon>& icon) { return Shows(icon, modId); });
    return found == icons.end() ? nullptr : found->Get();
}

}  // namespace ModIcons
