/*
 * Shows the icon of a hero or a pet and passes on each change of its toggle with itself as the
 * sender, so that the listener can ask it for the record.
 */
#include "meta/settings/SettingsGuildHallCharacterListItem.h"
#include "model/characters/PetData.h"
#include "model/units/UnitData.h"

FIELDS(SettingsGuildHallCharacterListItem, _toggle, _portrait)

void SettingsGuildHallCharacterListItem::OnCreated() {
    _toggle->OnValueChanged.AddListener(this, [this](bool isOn) { OnValueChanged.Invoke(this, isOn); });
}

void SettingsGuildHallCharacterListItem::Setup(const ::UnitData* unit) {
    // Clearing the other kind keeps at most one of the two pointers set.
    _pet = nullptr;
    _unit = unit;
    _portrait->SetSprite(unit->_iconAsset);
}

void SettingsGuildHallCharacterListItem::Setup(const ::PetData* pet) {
    _unit = nullptr;
    _pet = pet;
    _portrait->SetSprite(pet->_icon);
}
