#pragma once
#include "tutorials/TutorialMessagePanel.h"

class CinematicBattleSequence;

/// The plain box in a battle: its OK only ends the cinematic that waits for it.
class CombatTutorialMessagePanel : public TutorialMessagePanel {
    OBJECT(CombatTutorialMessagePanel, TutorialMessagePanel)
public:
    Ref<CinematicBattleSequence> Sequence;

protected:
    void OnOkButton() override;
};
