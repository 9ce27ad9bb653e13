#pragma once
#include "engine/base/Time.h"
#include <optional>

/// Tells a second tap from a first one, by real time.
class DoubleTap {
public:
    static constexpr double WITHIN = 0.4;  // seconds

    /// For a second tap `act` is tried, and answered. A tap that achieves nothing counts as a first one.
    template <class Act> bool Tap(Act act) {
        const bool acted = _lastClickTime && Time::Unscaled() - *_lastClickTime < WITHIN && act();
        _lastClickTime = acted ? std::nullopt : std::optional(Time::Unscaled());
        return acted;
    }
    void Forget() { _lastClickTime.reset(); }

private:
    std::optional<double> _lastClickTime;
};
