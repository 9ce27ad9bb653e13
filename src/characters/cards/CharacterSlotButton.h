#pragma once
#include "characters/cards/CharacterChiclet.h"

/// A place in a roster or a squad that can be tapped: empty, or with a hero's card in it.
class CharacterSlotButton : public Component {
    OBJECT(CharacterSlotButton, Component)
public:
    Signal<CharacterSlotButton*> SlotPressedSignal, EmptySlotPressedSignal, CharacterSlottedSignal, LoyaltyPossiblePressedSignal;

    void SlotUnit(Shared<Character> character, bool anotherPlayerCharacter = false, std::vector<EquipmentData*> newEquipment = {},
                  std::optional<CharacterChiclet::Mods> overrideMods = {}, bool showEquipCraftable = false,
                  bool showLoyaltyPossible = false, bool unownedCharacter = false);
    void Clear();

    UnitData* CurrentUnit() const { return _currenUnit; }
    /// Nothing while it is empty, and for a hero who hasn't joined.
    Shared<Character> CurrentCharacter() const;
    CharacterChiclet* CurrentChiclet() const { return _chiclet.Get(); }
    const std::vector<EquipmentData*>& NewEquipment() const { return _newEquipment; }
    bool IsSlotted() const { return _currenUnit != nullptr; }
    bool IsUnownedCharacter() const { return _unownedCharacter; }
    bool AnotherPlayerCharacter() const { return _anotherCharacter != nullptr; }
    bool IsLocked() const { return _lockGroup && _lockGroup->ActiveInHierarchy(); }
    int SlotIndex() const { return _slotIndex; }
    void SetSlotIndex(int index) { _slotIndex = index; }

    /// Its look and its taps; not the component's own switch.
    void SetEnabled(bool enabled);
    void TapAllowed(bool allowed) { _tapAllowed = allowed; }
    /// In a roster: off for a hero who has a place already.
    void SetCharacterAvailable(bool enabled, std::string slotText = {});
    void SetSelected(bool selected);
    void ShowLocked(bool show);
    void ShowMTGroup(bool show);
    void ShowNotMet(bool show, std::string error = {});
    void ShowEpicCharacterLockOut(bool show, std::string text = {});

    /// What kind of damage he deals, and against which he is armoured.
    void SetRecommendedDamageTypes(bool enable);
    void ShowDamageTypeIcons(bool show);
    void SetRecommendedDamageTypesAndRemoveItemIcons(bool enable);

    void ShowHearts(bool show) { _chiclet->ShowHearts(show); }
    void ShowMods(bool show) { _chiclet->ShowMods(show); }
    void SetBadge(bool show) { _chiclet->SetBadge(show); }
    void Highlight(bool show) { _chiclet->Highlight(show); }
    void SetDesaturation(bool enable) { _chiclet->SetDesaturation(enable); }
    void ShowExpedition(bool show) { _chiclet->ShowExpedition(show); }
    void ShowGearTooLow(bool show) { _chiclet->ShowGearTooLow(show); }
    void ShowWeaponQuestAvailable(bool show) { _chiclet->ShowWeaponAvailable(show); }
    void ShowFaction(bool show) { _chiclet->ShowFaction(show); }
    void ShowPersistentHealthDeath(bool show, float healthPercentage, bool isAlive) {
        _chiclet->ShowPersistentHealth(show, healthPercentage, isAlive);
    }

protected:
    void OnCreated() override;

private:
    void OnTap();

    Ref<Button> _button;
    Ref<CharacterChiclet> _chiclet;
    Optional<Button> _loyaltyPossibleBtn;
    Optional<Object> _slotted, _disabledGraphic, _turnOffIfDisabled, _selectedGroup, _lockGroup, _mtGroup;
    Optional<Object> _requirementsNotMet, _epicCharactersNotAllowed, _characterDamageTypeObject;
    Optional<Text> _slotedText, _requiresNotMetErrorText;
    Optional<Widget> _characterAttackDamageIcon, _characterDefenseDamageIcon;

    UnitData* _currenUnit = nullptr;
    Shared<Character> _anotherCharacter;
    Shared<Character> _shownCharacter;  // as he was slotted: a reply of the server may bring an account without him
    std::vector<EquipmentData*> _newEquipment;
    int _slotIndex = 0;
    bool _tapAllowed = true, _loyaltyPossible = false, _unownedCharacter = false;
};
