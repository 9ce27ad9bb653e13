#include "battle_setup/squads/FormationElement.h"
#include "account/PlayerAccount.h"
#include "model/squads/FormationUtility.h"

FIELDS(FormationElement, _icon, _name, _level, _buffDescription, _needs, _selectButton, _deselectButton, _selectedGroup,
       _textColorAvailable, _textColorInelligble)

void FormationElement::OnCreated() {
    _selectButton->OnClick.AddListener(this, [this] { OnFormationSelected.Invoke(_formation); });
    _deselectButton->OnClick.AddListener(this, [this] { OnFormationSelected.Invoke(nullptr); });
}

void FormationElement::Init(FormationData* formation, const SquadMembers& currentComp, const FormationData* selectedFormation) {
    OnFormationSelected = {};
    _formation = formation;
    _name->SetText(formation->_name);
    _name->SetColor(_needs->Show(formation, currentComp) ? _textColorAvailable : _textColorInelligble);
    _level->SetText(Format("Lv. {0}", FormationUtility::FormationLevel(PlayerAccount(), formation)));
    _icon->SetSprite(formation->_iconAsset);
    _buffDescription->SetText(formation->_description);

    const bool isSelected = formation == selectedFormation;
    _selectedGroup->SetActive(isSelected);
    _selectButton->SetActive(!isSelected);
    _deselectButton->SetActive(isSelected);
}
