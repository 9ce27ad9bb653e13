#pragma once
#include "model/characters/EquipmentSlotType.h"
#include "model/loot/LootData.h"
#include "ui/Breadcrumb.h"

struct AbilityData;

/// The way back to the heroes' screen: to the same hero, the same view, and the item that was being looked for.
class BreadcrumbManageCharactersPanel : public BreadcrumbPanel {
public:
    using BreadcrumbPanel::BreadcrumbPanel;
    void Load() override;

    std::string SelectedCharacter;
    bool ModDisplayIcons = false;
    std::optional<LootData> ItemDeepLink;
    bool EquipmentPanelisActive = false;
    EquipmentSlotType EquipmentSlot = EquipmentSlotType::Head;
    bool AbilityPanelisActive = false;
    const AbilityData* AbilitySelected = nullptr;
    bool ModPanelIsActive = false;

private:
    void Restore() const;
};
