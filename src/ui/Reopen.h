#pragma once
#include "engine/animation/Animator.h"
#include "ui/LastOnTop.h"
#include "ui/UIManager.h"

/// Opens a panel even if it has just been closed: one that is still fading out would ignore the call. One of those that take
/// turns on top gets there, even if it was open.
inline void Reopen(Panel& panel) {
    if (panel.State() == PanelState::Closing)
        if (auto* animator = panel.Owner().Get<Animator>())
            animator->Finish();
    ServiceLocator::Get<UIManager>()->Open(&panel);
    if (auto* order = panel.Owner().Get<LastOnTop>())
        order->Raise();
}

template <class T> T* Reopen() {
    T* panel = ServiceLocator::Get<UIManager>()->Get<T>();
    Reopen(*panel);
    return panel;
}
