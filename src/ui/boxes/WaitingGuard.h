#pragma once
#include "engine/base/Ref.h"

class WaitingPanel;

/// Covers the screen with the waiting overlay as long as it lives, so that no way out of a task leaves it up.
class WaitingGuard {
public:
    explicit WaitingGuard(std::string text = {});
    WaitingGuard(const WaitingGuard&) = delete;
    WaitingGuard& operator=(const WaitingGuard&) = delete;
    ~WaitingGuard();

private:
    Ref<WaitingPanel> _panel;
};
