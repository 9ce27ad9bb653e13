/*
 * Shows the eased share of the elapsed time once a frame, then exactly 1, even when `seconds` is
 * 0.
 */
#include "engine/animation/Tween.h"

Task<> Tween(float seconds, std::function<void(float)> show, Ease ease) {
    float since = Time::Now();
    while (Time::Now() - since < seconds) {
        show(Eased(ease, (Time::Now() - since) / seconds));
        co_await NextFrame();
    }
    show(1);
}
