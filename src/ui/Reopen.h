#pragma once
#include "engine/animation/Animator.h"
#include "ui/UIManager.h"

/// Opens a panel even if it has just been closed: one that is still fading out would ignore the call.
template <class T> T* Reopen() {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    if (Panel* panel = uiManager->Get<T>(); panel->State() == PanelState::Closing)
        if (auto* animator = panel->Owner().Get<Animator>())
            animator->Finish();
    return uiManager->Open<T>();
}
