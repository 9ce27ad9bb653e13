#pragma once
#include "tools/autoplay/Player.h"
#include <functional>
#include <set>

class Widget;

/// Finds his way through a running client by touches, and answers whatever comes between.
class Traveller {
public:
    /// A line for each thing done.
    std::function<void(const std::string& line)> Say = [](const std::string&) {};
    /// Called whenever the screen shows something for the first time. Without it he doesn't stop to look.
    std::function<void(const std::string& name)> Look;

protected:
    static constexpr double STEP = 0.1;

    static void Pass(double seconds, double step = STEP);
    /// Throws when it isn't so in time.
    void WaitUntil(std::string_view what, const std::function<bool()>& isThere);
    void WaitFor(std::string_view place);
    void Tap(std::string_view place);
    static void TapMiddle(const Widget& widget);
    static void TapInFirstRow(std::string_view list, std::string_view name);
    void TapCard(std::string_view list, const std::string& hero);
    void LookOnce(const std::string& name);
    void LookAtNewPanels();

    Player _player;
    int _patience = 60;  // seconds of the process's own, since others may keep the machine busy
    std::set<std::string> _seen;
};
