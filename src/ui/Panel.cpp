/*
 * Takes a panel through its states Open, Closing and Closed. Close first leaves an entry in the
 * history, if that is wanted, and then starts the closing: with an active animator the canvas
 * stays until the animation has run out, without one it goes at once. Back follows the history
 * instead of adding to it. Init fills in the services, so it has to run before a panel is closed
 * with history or goes back.
 */
#include "ui/Panel.h"
#include "assets/AudioManager.h"
#include "services/ServiceLocator.h"
#include "ui/BreadcrumbManager.h"

FIELDS(Panel, _animator, _onOpenAudio, _closeAllExempt, _panelType)

void Panel::SetIsBusy(bool busy) {
    if (_isBusy == busy)
        return;
    _isBusy = busy;
    OnBusyChanged.Invoke();
}

std::shared_ptr<Breadcrumb> Panel::BreadCrumb() { return std::make_shared<BreadcrumbPanel>(this); }

void Panel::Init() {
    ServiceLocator::Populate(_uiManager, _staticDataManager, _gameStateManager, _accountManager);
    ServiceLocator::Populate(_networkManager, _breadcrumbManager, _audioManager, _sessionManager);
    _hasInit = true;
}

// Holds the panel by a Ref and tests it again after each pause, so the work ends when the panel is
// gone. With 3 a frame it pauses after the 3rd, the 6th and so on; perFrame must not be 0, since
// it is a divisor.
static Task<> MakeOneByOne(Ref<Panel> panel, int perFrame, std::function<bool()> makeOne) {
    for (int made = 1; panel && makeOne(); made++)
        if (made % perFrame == 0)
            co_await NextFrame();
}

void Panel::MakeAhead(int perFrame, std::function<bool()> makeOne) { Start(MakeOneByOne(this, perFrame, std::move(makeOne))); }

void Panel::Open() {
    // While it is closing, OnClose still waits for the animator and would shut the panel again
    // right after.
    if (_state != PanelState::Closing)
        OnOpen();
}

void Panel::OnOpen() {
    EnableCanvas(true);
    if (_audioManager)
        _audioManager->PlayUIFrom(Owner(), _onOpenAudio);
    _state = PanelState::Open;
}

void Panel::Close(bool canBreadcrumb) {
    // Only an open panel leaves an entry, so a second call during the closing adds no duplicate. A
    // BreadCrumb() that returns null leaves none.
    if (_state == PanelState::Open && canBreadcrumb && AllowBreadcrumb)
        if (auto entry = BreadCrumb())
            _breadcrumbManager->AddBreadcrumb(std::move(entry));
    StartClosing();
}

void Panel::StartClosing() {
    if (_state != PanelState::Open)
        return;
    if (_animator && _animator->ActiveAndEnabled()) {
        _state = PanelState::Closing;
        _animator->SetTrigger("Close");
        _animator->OnExit.AddListenerOneShot(this, &Panel::OnClose);
    } else
        OnClose();
    OnPanelClose.Invoke();
}

void Panel::OnClose() {
    if (_state == PanelState::Closed)
        return;
    EnableCanvas(false);
    _state = PanelState::Closed;
}

void Panel::Back() {
    if (_state != PanelState::Open)  // pressed twice, or a late reply
        return;
    const auto next = std::dynamic_pointer_cast<BreadcrumbPanel>(_breadcrumbManager->PeekNextBreadCrumb());
    // Asked before the loading, which takes the entry off the history.
    const bool leadsHere = next && next->Panel.Get() == this;  // then only what it shows changes
    if (!_breadcrumbManager->LoadNextBreadcrumb())
        BreadcrumbPanel::ReturnTo(nullptr);
    if (!leadsHere)
        StartClosing();
}

void Panel::EnableCanvas(bool enable) {
    if (!PanelCanvas) {
        SetActive(enable);
        return;
    }
    if (enable)
        SetActive(true);
    // Collected at the first call that finds the panel active, then kept: scrolls that are added
    // later aren't switched along with it.
    if (ChildComponents.empty() && Active()) {
        for (Scroll* scroll : Owner().GetAllInChildren<Scroll>())
            ChildComponents.emplace_back(scroll);
        if (_animator)
            ChildComponents.emplace_back(_animator);
    }
    for (const Ref<Component>& component : ChildComponents)
        if (component)
            component->SetEnabled(enable);
    SetEnabled(enable);
    PanelCanvas->SetVisible(enable);
}
