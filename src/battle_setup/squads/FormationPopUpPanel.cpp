#include "battle_setup/squads/FormationPopUpPanel.h"
#include "model/squads/FormationUtility.h"
#include "ui/FillRows.h"

FIELDS(FormationPopUpPanel, _formations, _closeButton)

void FormationPopUpPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, [this] { Close(false); });
}

void FormationPopUpPanel::Init(const SquadMembers& comp, ISquadElement* squadConfig) {
    _squadConfig = squadConfig;
    std::vector<FormationData*> formations = FormationUtility::GetFormations(false);
    std::ranges::stable_sort(formations, std::greater(), [&](const FormationData* formation) {
        int met = 0;
        FormationUtility::ValidFormation(formation, comp, &met);
        return met;
    });
    FillRows(_formations, formations, [&](FormationElement& row, FormationData* formation) {
        row.Init(formation, comp, squadConfig->SelectedFormation());
        row.OnFormationSelected.AddListener(this, &FormationPopUpPanel::OnChosen);
    });
}

void FormationPopUpPanel::OnChosen(FormationData* formation) {
    OnFormationSelected.Invoke(formation, _squadConfig);
    Close(true);
}
