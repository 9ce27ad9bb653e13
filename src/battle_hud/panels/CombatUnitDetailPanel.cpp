/*
 * Leafs through a list of units. Initialize keeps the list, makes an icon for each unit and opens
 * a page. Arrows and icons alike go through ShowPage, which limits the index, weeds out units that
 * are gone and fills the details.
 */
#include "battle_hud/panels/CombatUnitDetailPanel.h"
#include "battle_hud/panels/CombatHudUnitDetailsItem.h"
#include "battle_hud/panels/CombatUnitDetailPageIcon.h"
#include "combat/units/Unit.h"
#include "model/data/Records.h"
#include "ui/CloseBy.h"
#include "ui/FillRows.h"

FIELDS(CombatUnitDetailPanel, _unitDetails, _pageLeftButton, _pageRightButton, _pageButtons, _closeButtons)

void CombatUnitDetailPanel::Init() {
    Panel::Init();
    _pageLeftButton->OnClick.AddListener(this, &CombatUnitDetailPanel::OnPageLeft);
    _pageRightButton->OnClick.AddListener(this, &CombatUnitDetailPanel::OnPageRight);
    CloseBy(_closeButtons, this);
}

void CombatUnitDetailPanel::Initialize(std::vector<Ref<Unit>> units, int index) {
    _units = std::move(units);
    int page = 0;
    // Icons are numbered in the order of _units, and ShowPage relies on it: the same index picks
    // the unit and its icon.
    FillRows(_pageButtons, _units, [&](CombatUnitDetailPageIcon& icon, const Ref<Unit>& unit) {
        icon.Init(*unit, [this](int tapped) { ShowPage(tapped); }, page++);
    });
    ShowPage(index);
}

void CombatUnitDetailPanel::ShowPage(int index) {
    if (_units.empty())
        return Close(true);
    const int last = int(_units.size()) - 1;
    // Of three units, 5 becomes 2 and -1 becomes 0.
    _currentIndex = std::clamp(index, 0, last);
    // Removing units shifts the numbers, so the icons are made anew and ShowPage runs again. If B
    // of A, B, C is gone, page 1 becomes C.
    if (!_units[size_t(_currentIndex)]) {  // the fight goes on meanwhile, and the fallen leave it
        std::erase_if(_units, [](const Ref<Unit>& unit) { return !unit; });
        return Initialize(std::move(_units), index);
    }
    for (const Ref<CombatUnitDetailPageIcon>& icon : _pageButtons)
        icon->SetSelected(icon->Index() == _currentIndex);
    _pageLeftButton->SetActive(_currentIndex > 0);
    _pageRightButton->SetActive(_currentIndex < last);
    _unitDetails->Init(Records(), *_units[size_t(_currentIndex)]);
    const Widget& icon = *_pageButtons[size_t(_currentIndex)]->Owner().Get<Widget>();
    if (auto* strip = icon.Owner().GetInParents<Scroll>())
        strip->ScrollToCenter(icon);
}

void CombatUnitDetailPanel::OnClose() {
    Panel::OnClose();
    _units.clear();
    _currentIndex = 0;
}
