#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/CloseBy.h"
#include "ui/UIManager.h"

FIELDS(DetailsHelpPanel, _header, _message, _closeButtons, _panelScrollRect)

DetailsHelpPanel* DetailsHelpPanel::ShowHelpBox(std::string header, std::string message) {
    auto* box = ServiceLocator::Get<UIManager>()->Open<DetailsHelpPanel>();
    box->ShowMessage(std::move(header), std::move(message));
    return box;
}

void DetailsHelpPanel::Init() {
    MessagePanel::Init();
    CloseBy(_closeButtons, this);
}

void DetailsHelpPanel::OnOpen() {
    MessagePanel::OnOpen();
    _panelScrollRect->SetPosition(0);
}

void DetailsHelpPanel::ShowMessage(std::string header, std::string message) {
    StayForMessage();
    _header->SetText(std::move(header));
    _message->SetText(std::move(message));
}
