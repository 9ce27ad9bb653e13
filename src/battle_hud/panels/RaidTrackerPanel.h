#pragma once
#include "ui/Panel.h"

class RaidTrackerUnitInfoComponent;
class Unit;
class UnitManager;

/// A meter that ranks the heroes by the damage that they deal, heal or take. It stays as the player leaves it.
class RaidTrackerPanel : public Panel {
    OBJECT(RaidTrackerPanel, Panel)
public:
    void Init() override;
    void OnToggleOnOff();

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    void ShowState();
    /// Of the chosen kind. Special is what he did by his active ability, or through those he summoned.
    int AmountOf(const Unit& unit, bool special) const;

    std::vector<Ref<RaidTrackerUnitInfoComponent>> _trackers;
    Ref<Button> _toggleOnOff;
    Ref<Object> _toggleonState, _toggleoffState, Main;
    Ref<Toggle> _damageToggle, _healingToggle, _tankToggle;

    UnitManager* _units = nullptr;
    bool _isOn = false, _isFTUE = false;
};
