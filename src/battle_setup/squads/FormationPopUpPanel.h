#pragma once
#include "battle_setup/squads/FormationElement.h"
#include "battle_setup/squads/ISquadElement.h"
#include "ui/Panel.h"

/// Lets the player choose the formation of one squad, the most fitting first.
class FormationPopUpPanel : public Panel {
    OBJECT(FormationPopUpPanel, Panel)
public:
    /// Nothing for a choice that was given up; and the squad that it is for.
    Signal<FormationData*, ISquadElement*> OnFormationSelected;

    void Init() override;
    void Init(const SquadMembers& comp, ISquadElement* squadConfig);

private:
    void OnChosen(FormationData* formation);

    std::vector<Ref<FormationElement>> _formations;
    Ref<Button> _closeButton;

    ISquadElement* _squadConfig = nullptr;
};
