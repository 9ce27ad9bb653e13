/*
 * The base loads first, because the panel's opening picks the roster's first hero; then the
 * remembered one is selected.
 */
#include "modes/weapons/BreadcrumbWeaponDungeonPanel.h"
#include "modes/weapons/WeaponDungeonPanel.h"

void BreadcrumbWeaponDungeonPanel::Load() {
    BreadcrumbPanel::Load();
    static_cast<WeaponDungeonPanel&>(*Panel).SelectCharacter(SelectedCharacter);
}
