/*
 * Passes the button's click on to OnSkip, where the running sequence listens.
 */
#include "battle/cinematics/LetterBoxPanel.h"

FIELDS(LetterBoxPanel, SkipButton)

void LetterBoxPanel::Init() {
    Panel::Init();
    SkipButton->OnClick.AddListener(OnSkip);
}
