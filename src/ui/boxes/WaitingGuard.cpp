#include "ui/boxes/WaitingGuard.h"
#include "ui/boxes/WaitingPanel.h"
#include "ui/UIManager.h"

WaitingGuard::WaitingGuard(std::string text)
    : _panel(ServiceLocator::Get<UIManager>()->Open<WaitingPanel>()) {
    _panel->SetLoadingText(std::move(text));
}

WaitingGuard::~WaitingGuard() {
    if (_panel)
        Frame::Guarded(*_panel, [this] { _panel->Close(true); });
}
