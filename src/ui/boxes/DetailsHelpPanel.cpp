/*
 * Shows a help text in a panel that is reused, with its close buttons hooked once in Init.
 * ShowHelpBox reopens it before filling it.
 */
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/CloseBy.h"
#include "ui/Reopen.h"

FIELDS(DetailsHelpPanel, _header, _message, _closeButtons, _panelScrollRect)

DetailsHelpPanel* DetailsHelpPanel::ShowHelpBox(std::string header, std::string message) {
    auto* box = Reopen<DetailsHelpPanel>();
    box->ShowMessage(std::move(header), std::move(message));
    return box;
}

void DetailsHelpPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
}

void DetailsHelpPanel::OnOpen() {
    Panel::OnOpen();
    // The scroll would otherwise stay where the last reader left it.
    _panelScrollRect->SetPosition(0);
}

void DetailsHelpPanel::ShowMessage(std::string header, std::string message) {
    _header->SetText(std::move(header));
    _message->SetText(std::move(message));
}
