/*
 * Ends the sequence that the panel holds, if there is one, and closes. The reference is emptied
 * first, so a second press can't end it twice.
 */
#include "tutorials/CombatTutorialMessagePanel.h"
#include "battle/cinematics/CinematicBattleSequence.h"

FIELDS(CombatTutorialMessagePanel)

void CombatTutorialMessagePanel::OnOkButton() {
    if (const Ref<CinematicBattleSequence> sequence = std::exchange(Sequence, nullptr))
        sequence->EndSequence();
    Close(true);
}
