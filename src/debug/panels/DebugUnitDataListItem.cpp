/*
 * Fills a roster row from a unit's record and from what the account has of that hero. SlotUnit
 * remembers the unit and may be called again to refresh the row. A press refreshes it first and
 * then raises the signal, so listeners find it up to date.
 */
#include "debug/panels/DebugUnitDataListItem.h"
#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/units/ClassData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

FIELDS(DebugUnitDataListItem, _button, _characterIcon, _classIcon, _enableGroup, _highlightGroup, _characterName, _lvlText,
       _shardsText, _heartsText, _gearHeadText, _gearBodyText, _gearLegsText, _gearWeaponText, _gearAccessoryText)

void DebugUnitDataListItem::OnCreated() {
    _button->OnClick.AddListener(this, [this] {
        SlotUnit(_currenUnit);
        SlotPressedSignal.Invoke(this);
    });
}

void DebugUnitDataListItem::SlotUnit(const UnitData* unit) {
    _currenUnit = unit;
    _characterIcon->SetSprite(unit->_halfbodyIcon);
    _characterName->SetText(unit->_name);
    _classIcon->SetSprite(unit->_class->_iconAsset);

    const Shared<Character> hero = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(unit->_guid, false);
    _lvlText->SetText(hero ? Format("Lv. {0}", hero->CurrentLevel) : "UNOWNED");
    _shardsText->SetText(NumberText(hero ? hero->ShardProgress : 0));
    _heartsText->SetText(NumberText(hero ? CharacterUtils::GetTotalHearts(hero.get(), PlayerAccount()) : 0));
    int slot = 0;
    // The running number is cast to EquipmentSlotType, so these texts must stand in the order of
    // that enum: the weapon is 3. Without a hero the number isn't read, and each text shows 0.
    for (const Ref<Text>& text : {_gearHeadText, _gearBodyText, _gearLegsText, _gearWeaponText, _gearAccessoryText}) {
        const EquipmentData* worn = hero ? CharacterUtils::GetEquipmentInSlot(hero.get(), EquipmentSlotType(slot++)) : nullptr;
        text->SetText(NumberText(worn ? worn->_equipmentTier : 0));
    }
}
