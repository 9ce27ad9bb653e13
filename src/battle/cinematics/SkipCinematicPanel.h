#pragma once
#include "engine/canvas/Controls.h"
#include "ui/Panel.h"

/// Lies over the battle that opens the game: a tap anywhere brings the button that skips it.
class SkipCinematicPanel : public Panel {
    OBJECT(SkipCinematicPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;

private:
    void OnActivateButton() { SkipButton->SetActive(true); }
    void OnSkipButton();

    Ref<Button> SkipButton, ActivateButton;
};
