#pragma once
#include "ui/Panel.h"

class CombatHudUnitDetailsItem;
class CombatUnitDetailPageIcon;
class Unit;

/// Lets the player leaf through the units of a battle, a page for each.
class CombatUnitDetailPanel : public Panel {
    OBJECT(CombatUnitDetailPanel, Panel)
public:
    /// Without units it closes.
    void Initialize(std::vector<Ref<Unit>> units, int index);
    void ShowPage(int index);
    void OnPageLeft() { ShowPage(_currentIndex - 1); }
    void OnPageRight() { ShowPage(_currentIndex + 1); }

    void Init() override;

protected:
    void OnClose() override;

private:
    Ref<CombatHudUnitDetailsItem> _unitDetails;
    Ref<Button> _pageLeftButton, _pageRightButton;
    std::vector<Ref<CombatUnitDetailPageIcon>> _pageButtons;
    std::vector<Ref<Button>> _closeButtons;

    std::vector<Ref<Unit>> _units;
    int _currentIndex = 0;
};
