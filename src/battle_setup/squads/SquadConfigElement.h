#pragma once
#include "battle_setup/squads/SquadSummary.h"
#include "characters/cards/CharacterSlotButton.h"

class SquadSavePresetsSubPanel;

/// One squad: its slots, what its leader and its epic hero bring, its passives, its power and its formation. Who may stand in it,
/// its owner decides. A template may leave out all but the slots.
class SquadConfigElement : public SquadSummary {
    OBJECT(SquadConfigElement, SquadSummary)
public:
    Signal<SquadConfigElement*> OnSelected;
    Signal<Shared<Character>, SquadConfigElement*> OnSlotCleared;

    /// Empties it and forgets its formation. Squads are numbered from 1; a preset has 0.
    void Setup(int partyNumber, int partySize);
    void Clear(bool ignoreLocked);
    int PartyNumber() const { return _partyNumber; }

    /// As many as the squad is large.
    const std::vector<Ref<CharacterSlotButton>>& SlotButtons() const { return _enabledSlots; }
    SquadMembers GetSquadData() const override;
    // Each answers nothing if there is no such slot.
    CharacterSlotButton* GetNextOpenSlot() const;
    CharacterSlotButton* GetLeaderSlot() const { return _enabledSlots.empty() ? nullptr : _enabledSlots.front().Get(); }
    CharacterSlotButton* GetLeader() const;
    CharacterSlotButton* GetEpicUnit() const;
    /// Of the player's own heroes.
    bool IsEmpty() const;

    void UpdateSquadInfo() override;

    void AllowUnslot(bool allow);
    void SetHighlight(bool on);
    void UpdateMainTankIndicator(const Shared<Character>& mt);
    void OnSlotButtonPressed(CharacterSlotButton* slot);

    // As a row of the presets.
    void SquadSetUpFromData(const SquadMembers& squad, FormationData* formation, int saveSquadIndex, int saveSquadTab,
                            SquadSavePresetsSubPanel* panel, bool isTempSquad, bool overWrite);
    /// Without the heroes whom the battle lends.
    void CopySquadSetUp(const SquadConfigElement& originalSquad, SquadSavePresetsSubPanel* panel, bool isTempSquad,
                        bool overWrite);
    void SetAsTempSaveElement(bool isTemp);
    void SetAsEquippedElement();

protected:
    void OnCreated() override;

private:
    void HookPresetButtons();
    void ShowLeader();
    void ShowEpic();
    Color RoleColor(const CharacterSlotButton& slot) const;
    void FillAsPreset(const SquadMembers& squad, FormationData* formation, SquadSavePresetsSubPanel* panel, bool isTempSquad);

    std::vector<Ref<CharacterSlotButton>> _slotButtons;
    Optional<Text> _partyNumberLabel;
    Optional<Button> _mainButton;
    Optional<Object> _highlight;

    // A collapse button is the unfolded view itself.
    Optional<Object> _activeAbiltyGroup, _epicAbilityGroup;
    Optional<Button> _collapseActiveAbilityGroup, _expandActiveAbilityGroup, _collapsEpicAbilityGroup, _expandEpicAbilityGroup;
    std::vector<Ref<Text>> _activeAbilityName, _activeAbilityDescription;  // folded and unfolded
    Optional<Text> _epicAbilityName, _epicAbilityDescription, _epicGroupLabel;
    std::vector<Ref<Widget>> _activeAbilityColoredObjects, _epicAbilityColoredObjects;
    Color _activeAbilityColorNeutral, _activeAbilityColorHeal, _activeAbilityColorOffensive, _activeAbilityColorDefensive;

    Optional<Button> _deleteSavedSquadButton, _overwriteSaveSquadButton, _equipSavedSquadButton, _saveTempSquadButton;
    Optional<Button> _saveSquadUpArrowButton, _saveSquadDownArrowButton;
    Optional<Object> _saveSquadMovementArrowsObject;
    Ref<SquadSavePresetsSubPanel> _squadSavePresetPanelReference;

    std::vector<Ref<CharacterSlotButton>> _enabledSlots;
    int _partyNumber = 0;
    bool _allowUnslot = true;
};
