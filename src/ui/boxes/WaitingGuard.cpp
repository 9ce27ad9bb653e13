#include "ui/boxes/WaitingGuard.h"
#include "ui/boxes/WaitingPanel.h"
#include "ui/UIManager.h"

WaitingGuard::WaitingGuard(std::string text)
    : _panel(ServiceLocator::Get<UIManager>()->Open<WaitingPanel>()) {
    _panel->SetLoadingText(std::move(text));
    _panel->Waits++;
}

WaitingGuard::~WaitingGuard() {
    if (_panel && --_panel->Waits == 0)
        Frame::Guarded(*_panel, [this] { _panel->Close(true); });
}
