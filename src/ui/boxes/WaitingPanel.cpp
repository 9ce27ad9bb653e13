#include "ui/boxes/WaitingPanel.h"

FIELDS(WaitingPanel, _loadingText, _sign)

void WaitingPanel::OnOpen() {
    Panel::OnOpen();
    _openedAt = Time::Unscaled();
    ShowSign();
}

void WaitingPanel::OnFrame() { ShowSign(); }

void WaitingPanel::ShowSign() {
    const float UNSEEN = 0.25f, FADES_IN = 0.25f;  // seconds
    auto passed = float(Time::Unscaled() - _openedAt);
    _sign->SetAlpha(std::clamp((passed - UNSEEN) / FADES_IN, 0.f, 1.f));
}
