#pragma once
#include "battle_setup/squads/ICombatConfigPanel.h"
#include "engine/canvas/Controls.h"

struct FormationRestriction;

/// A cell for each hero whom a formation asks for, lit where the squad has him.
class FormationNeeds : public Component {
    OBJECT(FormationNeeds, Component)
public:
    /// Answers whether the squad has them all. Without a formation there are no cells.
    bool Show(const FormationData* formation, SquadMembers squad);

private:
    void ShowCell(size_t index, const FormationRestriction& restriction, bool isMet);
    Color MetColor(const FormationRestriction& restriction) const;

    std::vector<Ref<Image>> _formationRequirements;  // each in its cell
    std::vector<Ref<Text>> _formationRequirementsTexts;
    Color _disabledColor, _fomationSlotEnabledFactionColor{1, 1, 1, 1};
    OrderedMap<std::string, Color> _formationSlotEnabledColor;  // by the name of a class category
    bool _showsFactionColors = true;
};
