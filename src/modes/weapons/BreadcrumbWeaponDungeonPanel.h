#pragma once
#include "ui/Breadcrumb.h"
#include <string>

/// The way back to the lost arms, at the same hero.
class BreadcrumbWeaponDungeonPanel : public BreadcrumbPanel {
public:
    using BreadcrumbPanel::BreadcrumbPanel;
    void Load() override;

    std::string SelectedCharacter;  // a unit's id
};
