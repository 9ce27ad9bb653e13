#include "engine/animation/Tween.h"

Task<> Tween(float seconds, std::function<void(float)> show, Ease ease) {
    float since = Time::Now();
    show(Eased(ease, 0));
    while (Time::Now() - since < seconds) {
        co_await NextFrame();
        show(Eased(ease, seconds > 0 ? std::min(1.f, (Time::Now() - since) / seconds) : 1));
    }
}
