#pragma once
#include "ui/Panel.h"

class BattleInputManager;
class GodAbilityGroup;
class Squad;
class SquadStatusElement;

/// The lower edge of a battle: one large card or a row of small ones, and the button of the battle's own ability.
class RaidManagementPanel : public Panel {
    OBJECT(RaidManagementPanel, Panel)
public:
    using Squads = std::vector<std::shared_ptr<Squad>>;

    void Init() override;
    void SetSquadSingle(std::shared_ptr<Squad> squad);
    void SetSquadMulti(const Squads& squads);
    void OnSelectAllButton();
    /// In pixels.
    Vec2 GodAbilityPos() const;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    void OnSquadSelectionChange(const Squads& squads);

    Ref<Object> _singleSquadGroupParent, _multiSquadGroupParent, _allSelectedHighlight;
    Ref<SquadStatusElement> _squadDisplaysSingle;
    std::vector<Ref<SquadStatusElement>> _squadDisplaysMulti;
    Ref<Button> _selectAllButton;
    Ref<GodAbilityGroup> _raidAbilityGroup;

    BattleInputManager* _battleInputManager = nullptr;
};
