#pragma once
#include "ui/Panel.h"

/// Lets each of the buttons close the panel, with history.
inline void CloseBy(const std::vector<Ref<Button>>& buttons, Panel* panel) {
    for (const Ref<Button>& button : buttons)
        button->OnClick.AddListener(panel, [panel] { panel->Close(true); });
}
