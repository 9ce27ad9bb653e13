/*
 * Wires the continue button so that a click closes the panel.
 */
#include "start/first_time/FirstTimePreChatMessagePanel.h"

FIELDS(FirstTimePreChatMessagePanel, _continue)

void FirstTimePreChatMessagePanel::Init() {
    Panel::Init();
    _continue->OnClick.AddListener(this, [this] { Close(true); });
}
