#pragma once
#include "engine/animation/Animator.h"
#include "ui/LastOnTop.h"
#include "ui/UIManager.h"

/// Opens a panel even if it has just been closed: one that is still fading out would ignore the call. One of those that take
/// turns on top gets there, even if it was open.
template <class T> T* Reopen() {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    if (Panel* panel = uiManager->Get<T>(); panel->State() == PanelState::Closing)
        if (auto* animator = panel->Owner().Get<Animator>())
            animator->Finish();
    T* panel = uiManager->Open<T>();
    if (auto* order = panel->Owner().template Get<LastOnTop>())
        order->Raise();
    return panel;
}
