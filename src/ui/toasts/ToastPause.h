#pragma once
#include "engine/scene/Component.h"
#include <optional>

/// While one lives, toasts wait, and those that are there are hidden: they would cover what is being celebrated or chosen.
class ToastHold {
public:
    ToastHold() { Held++; }
    ~ToastHold() { Held--; }
    ToastHold(const ToastHold&) = delete;
    static bool IsAny() { return Held > 0; }

private:
    static inline int Held = 0;
};

/// Holds toasts while it is switched on. A screen or a box needs none.
class ToastPause : public Component {
    OBJECT(ToastPause, Component)
protected:
    void OnEnabled() override { _hold.emplace(); }
    void OnDisabled() override { _hold.reset(); }

private:
    std::optional<ToastHold> _hold;
};
