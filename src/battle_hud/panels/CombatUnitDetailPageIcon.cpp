/*
 * Passes taps on a unit's picture to whoever filled the icon. OnCreated hooks the button once, and
 * Init supplies callback, number, picture and side colour, so refilling an icon adds no second
 * listener.
 */
#include "battle_hud/panels/CombatUnitDetailPageIcon.h"
#include "combat/units/Unit.h"
#include "model/units/UnitData.h"

FIELDS(CombatUnitDetailPageIcon, _icon, _button, _selected, _allyOutline, _friendColor, _foeColor, _defaultSprite)

void CombatUnitDetailPageIcon::OnCreated() {
    _button->OnClick.AddListener(this, [this] {
        const auto action = _action;  // it may fill this icon anew
        action(_index);
    });
}

void CombatUnitDetailPageIcon::Init(const Unit& unit, std::function<void(int)> onSelected, int index) {
    _index = index;
    _action = std::move(onSelected);
    _icon->SetSprite(unit.UnitData && unit.UnitData->_iconAsset.HasPath() ? unit.UnitData->_iconAsset : _defaultSprite);
    _allyOutline->SetColor(unit.PlayerControlled ? _friendColor : _foeColor);
}
