#pragma once
#include "battle_setup/squads/FormationNeeds.h"
#include "battle_setup/squads/ISquadElement.h"
#include "characters/cards/CharacterSlotButton.h"

class SquadSavePresetsSubPanel;

/// One squad: its slots, what its leader and its epic hero bring, its passives, its power and its formation. Who may stand in it,
/// its owner decides. A template may leave out all but the slots.
class SquadConfigElement : public Component, public ISquadElement {
    OBJECT(SquadConfigElement, Component)
public:
    Signal<SquadConfigElement*> OnSelected;
    Signal<Shared<Character>, SquadConfigElement*> OnSlotCleared;

    /// Empties it and forgets its formation. Squads are numbered from 1; a preset has 0.
    void Setup(int partyNumber, int partySize);
    void Clear(bool ignoreLocked);
    int PartyNumber() const { return _partyNumber; }

    /// As many as the squad is large.
    const std::vector<Ref<CharacterSlotButton>>& SlotButtons() const { return _enabledSlots; }
    SquadMembers GetSquadData() const;
    // Each answers nothing if there is no such slot.
    CharacterSlotButton* GetNextOpenSlot() const;
    CharacterSlotButton* GetLeaderSlot() const { return _enabledSlots.empty() ? nullptr : _enabledSlots.front().Get(); }
    CharacterSlotButton* GetLeader() const;
    CharacterSlotButton* GetEpicUnit() const;
    bool IsEmpty() const;

    void UpdateSquadInfo();
    void UpdateFormation();
    void UpdatePowerRating();
    std::string GenerateSquadPassives() const;

    FormationData* SelectedFormation() const override { return _currentFormation; }
    /// Nothing unless the squad fills it.
    FormationData* CurrentValidFormation() const;
    /// From then on the squad doesn't choose by itself, even if this is none.
    void ManuallySelectFormation(FormationData* formation);
    void LockFormationSelection(bool locked);
    bool IsFormationLocked() const { return _formationSelectionLocked; }
    void OpenFormationSelection();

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
    void ShowFormation(bool unlocked);
    Color RoleColor(const CharacterSlotButton& slot) const;
    void OnFormationSelected(FormationData* formation, ISquadElement* squadConfig);
    void FillAsPreset(const SquadMembers& squad, FormationData* formation, SquadSavePresetsSubPanel* panel, bool isTempSquad);

    std::vector<Ref<CharacterSlotButton>> _slotButtons;
    Optional<Text> _partyNumberLabel, _buffText, _powerRatingText;
    Optional<Button> _mainButton;
    Optional<Object> _highlight, _powerRatingGroup;

    // A collapse button is the unfolded view itself.
    Optional<Object> _activeAbiltyGroup, _epicAbilityGroup;
    Optional<Button> _collapseActiveAbilityGroup, _expandActiveAbilityGroup, _collapsEpicAbilityGroup, _expandEpicAbilityGroup;
    std::vector<Ref<Text>> _activeAbilityName, _activeAbilityDescription;  // folded and unfolded
    Optional<Text> _epicAbilityName, _epicAbilityDescription, _epicGroupLabel;
    std::vector<Ref<Widget>> _activeAbilityColoredObjects, _epicAbilityColoredObjects;
    Color _activeAbilityColorNeutral, _activeAbilityColorHeal, _activeAbilityColorOffensive, _activeAbilityColorDefensive;

    Optional<Button> _selectFormationButton;
    Optional<Image> _formationIcon;
    Optional<Text> _formationName, _formationLevel, _formationDesc;
    Optional<FormationNeeds> _formationNeeds;
    Optional<Object> _formationLock, _formationNoEditing;
    Color _decriptionDisabledColor, _descriptionEnabledColor;

    Optional<Button> _deleteSavedSquadButton, _overwriteSaveSquadButton, _equipSavedSquadButton, _saveTempSquadButton;
    Optional<Button> _saveSquadUpArrowButton, _saveSquadDownArrowButton;
    Optional<Object> _saveSquadMovementArrowsObject;
    Ref<SquadSavePresetsSubPanel> _squadSavePresetPanelReference;

    std::vector<Ref<CharacterSlotButton>> _enabledSlots;
    FormationData* _currentFormation = nullptr;
    int _partyNumber = 0;
    bool _allowUnslot = true, _formationManuallySelected = false, _formationSelectionLocked = false;
};
