/*
 * Holds a hero's card in a place that can be tapped, and tells listeners by signals when it is
 * filled or pressed. SlotUnit stores the hero and sets up the card, and Clear empties the place
 * again. The card draws the hero himself, while this class adds what belongs to the place: locks,
 * selection, unmet requirements and damage types. For the player's own hero CurrentCharacter asks
 * the account anew, so it can be more recent than what was slotted.
 */
#include "characters/cards/CharacterSlotButton.h"
#include "account/AccountManager.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"

FIELDS(CharacterSlotButton, _button, _chiclet, _loyaltyPossibleBtn, _slotted, _disabledGraphic, _turnOffIfDisabled,
       _selectedGroup, _lockGroup, _mtGroup, _requirementsNotMet, _epicCharactersNotAllowed, _characterDamageTypeObject,
       _slotedText, _requiresNotMetErrorText, _characterAttackDamageIcon, _characterDefenseDamageIcon)

void CharacterSlotButton::OnCreated() {
    _button->OnClick.AddListener(this, &CharacterSlotButton::OnTap);
    if (_loyaltyPossibleBtn)
        _loyaltyPossibleBtn->OnClick.AddListener(this, [this] { LoyaltyPossiblePressedSignal.Invoke(this); });
}

void CharacterSlotButton::OnTap() {
    // Whether the card is active decides between the two signals, so an empty place reports taps
    // too. The loyalty button has its own listener and doesn't ask `_tapAllowed`.
    if (_tapAllowed)
        (_chiclet->Owner().ActiveInHierarchy() ? SlotPressedSignal : EmptySlotPressedSignal).Invoke(this);
}

// `character` may not be null. It is copied into the fields before the card takes it over by move,
// and `_newEquipment` is passed as a copy because NewEquipment() still hands it out.
void CharacterSlotButton::SlotUnit(Shared<Character> character, bool anotherPlayerCharacter,
                                   std::vector<EquipmentData*> newEquipment, std::optional<CharacterChiclet::Mods> overrideMods,
                                   bool showEquipCraftable, bool showLoyaltyPossible, bool unownedCharacter) {
    _currenUnit = Records().Get<UnitData>(character->UnitDataID);
    _anotherCharacter = anotherPlayerCharacter ? character : nullptr;
    _shownCharacter = character;
    _newEquipment = std::move(newEquipment);
    _unownedCharacter = unownedCharacter;
    _loyaltyPossible = showLoyaltyPossible;
    _chiclet->SetActive(true);
    _chiclet->Init(std::move(character), _newEquipment, std::move(overrideMods), anotherPlayerCharacter, 0, showEquipCraftable);
    // After Init, which would otherwise put the owned layout back.
    if (unownedCharacter)
        _chiclet->UpdateUnownedCharacterVisuals();
    IfThere::Show(_loyaltyPossibleBtn, Enabled() && _loyaltyPossible);
    // Comes last, so that listeners find the place completely filled.
    CharacterSlottedSignal.Invoke(this);
}

// Sends no signal. Whether taps are allowed stays as it was.
void CharacterSlotButton::Clear() {
    _currenUnit = nullptr;
    _anotherCharacter = _shownCharacter = nullptr;
    _newEquipment.clear();
    _loyaltyPossible = false;
    _chiclet->SetActive(false);
    IfThere::Show(_loyaltyPossibleBtn, false);
    SetRecommendedDamageTypes(false);
}

Shared<Character> CharacterSlotButton::CurrentCharacter() const {
    // Another player's hero is returned as he was slotted. With no unit either, this gives null.
    if (_anotherCharacter || !_currenUnit)
        return _anotherCharacter;
    const Shared<Character> own = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_currenUnit->_guid, true);
    return own ? own : _shownCharacter;
}

void CharacterSlotButton::SetEnabled(bool enabled) {
    IfThere::Show(_disabledGraphic, !enabled);
    IfThere::Show(_turnOffIfDisabled, enabled);
    _tapAllowed = enabled;
}

// Leaves the taps alone. The loyalty button comes back only if SlotUnit was asked for it.
void CharacterSlotButton::SetCharacterAvailable(bool enabled, std::string slotText) {
    IfThere::Show(_slotted, !enabled);
    IfThere::Show(_loyaltyPossibleBtn, enabled && _loyaltyPossible);
    IfThere::SetText(_slotedText, std::move(slotText));
}

void CharacterSlotButton::SetSelected(bool selected) { IfThere::Show(_selectedGroup, selected); }
void CharacterSlotButton::ShowLocked(bool show) { IfThere::Show(_lockGroup, show); }
void CharacterSlotButton::ShowMTGroup(bool show) { IfThere::Show(_mtGroup, show); }

void CharacterSlotButton::ShowNotMet(bool show, std::string error) {
    IfThere::Show(_requirementsNotMet, show);
    IfThere::SetText(_requiresNotMetErrorText, std::move(error));
}

// Without its element the lock-out does nothing, not even the grey. An empty text keeps the one
// that is there, whereas ShowNotMet overwrites its own.
void CharacterSlotButton::ShowEpicCharacterLockOut(bool show, std::string text) {
    if (!_epicCharactersNotAllowed)
        return;
    _chiclet->SetDesaturation(show);
    _epicCharactersNotAllowed->SetActive(show);
    if (!text.empty())
        IfThere::SetText(_epicCharactersNotAllowed->GetInChildren<Text>(true), std::move(text));
}

static void ShowDamageType(const Ref<Widget>& icon, ClassDamageType type) {
    const GlobalsAssetsData& look = *Records().Globals()->_globalAssetsData;
    IfThere::Show(icon, type != ClassDamageType::Any);
    // Any is hidden by the line above, so its colour doesn't matter.
    IfThere::SetColor(icon, type == ClassDamageType::Magical ? look._magicalDamageTypeColor : look._physicalDamageTypeColor);
}

void CharacterSlotButton::SetRecommendedDamageTypes(bool enable) {
    if (!_characterDamageTypeObject)
        return;
    auto* heroClass = enable && _currenUnit ? dynamic_cast<const CharacterClassData*>(_currenUnit->_class.Data()) : nullptr;
    // An empty place, or a class that isn't a hero's, hides the whole group.
    if (!heroClass)
        return _characterDamageTypeObject->SetActive(false);
    const Shared<Character> character = CurrentCharacter();
    // The armour depends on the level; without a character it is judged at level 1.
    ClassDamageType attack = heroClass->_damageType,
                    defence = ClientCharacterUtility::ArmouredAgainst(*heroClass, character ? character->CurrentLevel : 1);
    ShowDamageType(_characterAttackDamageIcon, attack);
    ShowDamageType(_characterDefenseDamageIcon, defence);
    // One known type is enough: with an attack of Any and a magical defence, the group shows just
    // the second icon.
    _characterDamageTypeObject->SetActive(attack != ClassDamageType::Any || defence != ClassDamageType::Any);
}

void CharacterSlotButton::ShowDamageTypeIcons(bool show) {
    _chiclet->ShowDamageTypes(show);
    SetRecommendedDamageTypes(show);
}

// With false the gear stays hidden, where ShowDamageTypeIcons would bring it back.
void CharacterSlotButton::SetRecommendedDamageTypesAndRemoveItemIcons(bool enable) {
    _chiclet->SetEquipmentForDamageTypes(enable);
    SetRecommendedDamageTypes(enable);
}
