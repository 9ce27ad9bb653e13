/*
 * Opens and closes the debug menu and holds the log console and performance display beside it.
 * Other code reaches it through Find or Close, which also work when no menu exists.
 */
#include "debug/menu/DebugMenuRoot.h"
#include "debug/menu/DebugMenu.h"
#include "debug/menu/LogConsole.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

FIELDS(DebugMenuRoot, _canvas, _closeButton, _console, _performance)

DebugMenuRoot* DebugMenuRoot::Find() {
    return ServiceLocator::IsBound<DebugMenuRoot>() ? ServiceLocator::Get<DebugMenuRoot>() : nullptr;
}

void DebugMenuRoot::Close() {
    if (DebugMenuRoot* root = Find())
        root->SetIsOpen(false);
}

void DebugMenuRoot::OnCreated() {
    ServiceLocator::Bind<DebugMenuRoot>(std::make_shared<HierarchyProvider<DebugMenuRoot>>());
    // The menu needs its tree before it can be opened, as opening navigates to the root.
    _canvas->Init(DebugMember::All());
    _closeButton->OnClick.AddListener(this, Close);
    SetIsOpen(false);
    // Catches up with a switch that was set before this object existed.
    ShowPerformance(DebugUtility::ShowPerformanceTracker());
}

void DebugMenuRoot::SetIsOpen(bool open) {
    _isOpen = open;
    _canvas->SetActive(open);
    if (open)
        _canvas->NavigateToRoot();
}

bool DebugMenuRoot::ShowsConsole() const { return _console->IsVisible(); }
void DebugMenuRoot::ShowConsole(bool show) { _console->SetVisible(show); }
void DebugMenuRoot::ShowPerformance(bool show) { _performance->SetActive(show); }

bool DebugMenuRoot::GetPCToggle() { return Input::IsKeyPressed(Key::F1); }
// True in the frame in which the fourth finger lands, so holding the fingers down does not toggle
// again. The size is tested first to keep the index in range.
bool DebugMenuRoot::GetMobileToggle() { return Input::Touches().size() >= 4 && Input::Touches()[3].Phase == TouchPhase::Began; }

void DebugMenuRoot::OnFrame() {
    if (GetPCToggle() || GetMobileToggle())
        SetIsOpen(!_isOpen);
}
