#pragma once
#include "engine/canvas/Controls.h"
#include "ui/Panel.h"

/// The black bars of a cinematic sequence, with the button that skips it.
class LetterBoxPanel : public Panel {
    OBJECT(LetterBoxPanel, Panel)
public:
    Signal<> OnSkip;

    void Init() override;

private:
    Ref<Button> SkipButton;
};
