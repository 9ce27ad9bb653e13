#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// Asks for a kind word in the platform's store: after five days again, or never.
class RateUsPanel : public Panel {
    OBJECT(RateUsPanel, Panel)
public:
    static void ShowPanel();
    void Init() override;

protected:
    void OnOpen() override;

private:
    void OnOkButton();
    void Answer(bool neverAgain);

    Ref<Text> _header, _message;
    Ref<Button> _okButton, _closeButton, _laterButton, _discordButton;
};
