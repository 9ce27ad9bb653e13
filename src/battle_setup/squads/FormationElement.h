#pragma once
#include "battle_setup/squads/FormationNeeds.h"

/// One formation in the picker: what it gives, and how much of it the squad has.
class FormationElement : public Component {
    OBJECT(FormationElement, Component)
public:
    /// Its formation, or nothing when the player gives it up.
    Signal<FormationData*> OnFormationSelected;

    /// Forgets who listened before.
    void Init(FormationData* formation, const SquadMembers& currentComp, const FormationData* selectedFormation);

protected:
    void OnCreated() override;

private:
    Ref<Image> _icon;
    Ref<Text> _name, _level, _buffDescription;
    Ref<FormationNeeds> _needs;
    Ref<Button> _selectButton, _deselectButton;
    Ref<Object> _selectedGroup;
    Color _textColorAvailable, _textColorInelligble;

    FormationData* _formation = nullptr;
};
