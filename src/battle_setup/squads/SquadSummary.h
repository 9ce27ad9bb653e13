#pragma once
#include "battle_setup/squads/FormationNeeds.h"
#include "battle_setup/squads/ISquadElement.h"

/// What a squad is worth: its power, its formation, and what its heroes give each other. A template may leave out any of it.
class SquadSummary : public Component, public ISquadElement {
    OBJECT(SquadSummary, Component)
public:
    /// By slot.
    virtual SquadMembers GetSquadData() const = 0;

    virtual void UpdateSquadInfo();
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

protected:
    void OnCreated() override;
    virtual double Power() const;
    void ForgetFormation();

private:
    void ShowFormation(bool unlocked);
    void OnFormationSelected(FormationData* formation, ISquadElement* squadConfig);

    Optional<Text> _buffText, _powerRatingText;
    Optional<Object> _powerRatingGroup;
    Optional<Button> _selectFormationButton;
    Optional<Image> _formationIcon;
    Optional<Text> _formationName, _formationLevel, _formationDesc;
    Optional<FormationNeeds> _formationNeeds;
    Optional<Object> _formationLock, _formationNoEditing;
    Color _decriptionDisabledColor, _descriptionEnabledColor;

    FormationData* _currentFormation = nullptr;
    bool _formationManuallySelected = false, _formationSelectionLocked = false;
};
