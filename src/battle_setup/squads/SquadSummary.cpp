/*
 * Shows a squad's power, the passives its heroes give and its formation, all worked out from
 * GetSquadData, which a subclass supplies. UpdateSquadInfo refreshes the passives and the power,
 * while UpdateFormation chooses and draws the formation; neither calls the other here, so a change
 * of heroes needs both. A choice made in the picker comes back through OnFormationSelected to
 * ManuallySelectFormation, which draws it by way of UpdateFormation.
 */
#include "battle_setup/squads/SquadSummary.h"
#include "account/PlayerAccount.h"
#include "battle_setup/squads/FormationPopUpPanel.h"
#include "battle_setup/squads/SquadPassives.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/squads/FormationUtility.h"
#include "ui/IfThere.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(SquadSummary, _buffText, _powerRatingText, _powerRatingGroup, _selectFormationButton, _formationIcon, _formationName,
       _formationLevel, _formationDesc, _formationNeeds, _formationLock, _formationNoEditing, _decriptionDisabledColor,
       _descriptionEnabledColor)

void SquadSummary::OnCreated() {
    if (_selectFormationButton)
        _selectFormationButton->OnClick.AddListener(this, &SquadSummary::OpenFormationSelection);
}

// Also drops the manual flag and the lock, so the next UpdateFormation may choose by itself again.
// Nothing is redrawn until then.
void SquadSummary::ForgetFormation() {
    _currentFormation = nullptr;
    _formationManuallySelected = _formationSelectionLocked = false;
}

void SquadSummary::UpdateSquadInfo() {
    IfThere::SetText(_buffText, GenerateSquadPassives());
    UpdatePowerRating();
}

std::string SquadSummary::GenerateSquadPassives() const { return SquadPassives::Describe(GetSquadData()); }

// Empty slots are skipped, so a squad without heroes comes to 0, and UpdatePowerRating then hides
// the group.
double SquadSummary::Power() const {
    double power = 0;
    for (const Shared<Character>& hero : GetSquadData())
        if (hero)
            power += CharacterUtils::CalculatePowerLevel(hero.get(), PlayerAccount(), Records());
    return power;
}

void SquadSummary::UpdatePowerRating() {
    // Without the group the power isn't even worked out, and the text keeps what it had.
    if (!_powerRatingGroup)
        return;
    const double power = Power();
    _powerRatingGroup->SetActive(power > 0);
    IfThere::SetText(_powerRatingText, UIUtility::ToAbbreviation(power, false, false));
}

// Also runs while no formation is chosen, so ValidFormation has to accept null.
FormationData* SquadSummary::CurrentValidFormation() const {
    return FormationUtility::ValidFormation(_currentFormation, GetSquadData()) ? _currentFormation : nullptr;
}

/// By itself the squad keeps its formation as long as it fills it, and else takes the last one that it does fill.
void SquadSummary::UpdateFormation() {
    const auto* features = Records().Get<FeatureUnlockGlobalsData>();
    const bool unlocked = ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(features->_formations);
    // A manual choice is left alone even when the squad doesn't fill it, and so is a manual choice
    // of none. While the feature is locked nothing is chosen.
    if (unlocked && !_formationManuallySelected && !CurrentValidFormation()) {
        const SquadMembers squad = GetSquadData();
        // Cleared before the search, so that a squad which fills no formation ends with none
        // instead of the one it no longer fills.
        _currentFormation = nullptr;
        for (FormationData* formation : FormationUtility::GetFormations(false))
            if (FormationUtility::ValidFormation(formation, squad))
                _currentFormation = formation;
    }
    // Drawn even if the formation stayed the same, because the needs and the description's colour
    // depend on the heroes too.
    ShowFormation(unlocked);
}

void SquadSummary::ShowFormation(bool unlocked) {
    IfThere::Show(_formationLock, !unlocked);
    IfThere::Show(_formationNoEditing, _formationSelectionLocked);
    if (_selectFormationButton)
        _selectFormationButton->SetInteractable(unlocked);
    // This is the selected formation, filled or not. One that isn't filled still shows its name,
    // icon and level, and the description takes the disabled colour.
    const FormationData* formation = _currentFormation;
    if (_formationNeeds)
        _formationNeeds->Show(formation, GetSquadData());
    IfThere::SetColor(_formationDesc, CurrentValidFormation() ? _descriptionEnabledColor : _decriptionDisabledColor);
    IfThere::Show(_formationIcon, formation != nullptr);
    IfThere::Show(_formationLevel, formation != nullptr);
    if (!formation) {
        IfThere::SetText(_formationName, "Formation: None");
        // The locked feature takes precedence over the locked selection, and the hint to tap
        // appears only when neither holds.
        IfThere::SetText(_formationDesc, !unlocked                   ? "Formation Locked.\nContinue the campaign to unlock."
                                         : _formationSelectionLocked ? "No formation bonus applied."
                                                                     : "No formation bonus applied.\n"
                                                                       "Tap to assign a formation to this squad.");
        return;
    }
    IfThere::SetSprite(_formationIcon, formation->_iconAsset);
    IfThere::SetText(_formationName, "Formation: <color=#FFF2D9>" + formation->_name + "</color>");
    IfThere::SetText(_formationLevel, Format("Lv. {0}", FormationUtility::FormationLevel(PlayerAccount(), formation)));
    IfThere::SetText(_formationDesc, formation->_description);
}

void SquadSummary::ManuallySelectFormation(FormationData* formation) {
    // Set before UpdateFormation, which would otherwise search for a replacement when the choice
    // is none or isn't filled.
    _formationManuallySelected = true;
    _currentFormation = formation;
    UpdateFormation();
}

// The button stays as it is; OpenFormationSelection is what turns the tap away.
void SquadSummary::LockFormationSelection(bool locked) {
    _formationSelectionLocked = locked;
    IfThere::Show(_formationNoEditing, locked);
}

void SquadSummary::OpenFormationSelection() {
    if (_formationSelectionLocked)
        return;
    auto* picker = ServiceLocator::Get<UIManager>()->Open<FormationPopUpPanel>();
    picker->Init(GetSquadData(), this);
    picker->OnFormationSelected.AddListener(this, &SquadSummary::OnFormationSelected);
}

void SquadSummary::OnFormationSelected(FormationData* formation, ISquadElement* squadConfig) {
    // The picker names the squad it was opened for, and an answer meant for another one is
    // ignored.
    if (squadConfig == this)
        ManuallySelectFormation(formation);
}
