/*
 * Fills the weapon card from its equipment record: the background colour and the text both follow
 * the equipment tier, while the sprite is the piece's own icon.
 */
#include "characters/cards/WeaponIcon.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"

FIELDS(WeaponIcon, _iconBackground, _icon, _weaponName)

void WeaponIcon::Init(EquipmentData* equipment, Shared<::Character> character) {
    _equipment = equipment;
    _character = std::move(character);
    _iconBackground->SetColor(Records().Get<EquipmentGlobalsData>()->TierColor(equipment->_equipmentTier));
    _icon->SetSprite(equipment->_iconAsset);
    _weaponName->SetText(Format("Tier {0}", equipment->_equipmentTier));
}
