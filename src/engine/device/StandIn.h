#pragma once
#include "engine/base/Task.h"
#include <string>

/// How the local stand-in of a phone's service answers. Tests change it.
struct StandIn {
    bool Refuses = false;
    std::string Error = "This isn't available on this device.";
    double Delay = 0;  // seconds; a frame at least

    Task<> Think() const {
        if (Delay > 0)
            co_await RealSeconds(Delay);
        else
            co_await NextFrame();
    }
};
