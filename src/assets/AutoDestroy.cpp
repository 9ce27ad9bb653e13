/*
 * Runs two independent timers from the start, one to destroy and an optional one to detach.
 * Detaching needs the shorter delay to matter.
 */
#include "assets/AutoDestroy.h"
#include "engine/scene/Object.h"

FIELDS(AutoDestroy, _duration, _detachFromParent, _detachDelay)

void AutoDestroy::OnStarted() {
    StartRoutine(DestroyLater());
    if (_detachFromParent)
        StartRoutine(DetachLater());
}

Task<> AutoDestroy::DestroyLater() {
    co_await Seconds(_duration);
    Destroy();
}

Task<> AutoDestroy::DetachLater() {
    co_await Seconds(_detachDelay);
    Owner().SetParent(nullptr);
}
