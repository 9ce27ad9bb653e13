#include "ui/boxes/MessagePanel.h"
#include "ui/UIManager.h"

FIELDS(MessagePanel)

void MessagePanel::OnClose() {
    Panel::OnClose();
    if (std::exchange(_reopen, false))
        _uiManager->Open(this);
}
