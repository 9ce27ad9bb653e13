/*
 * Switches a button between locked and unlocked, either at once or through a coroutine that shakes
 * the lock and then fades it out. Both ways stop a running animation first, so that two never draw
 * the same lock, and both leave the lock drawn upright and opaque for the next time it is shown.
 */
#include "ui/Lockable.h"

FIELDS(Lockable, _lock, _button, _lockButton, _text, _unlockAnimation, _unlockDelay)

bool Lockable::IsLocked() const { return _lock->ActiveSelf() && !_unlockAnimationCoroutine.IsRunning(); }

void Lockable::Setlocked(bool locked, std::string text) {
    _unlockAnimationCoroutine.Stop();
    ShowLock(0, 0);
    _button->SetInteractable(!locked);
    _button->SetActive(!locked);
    _lock->SetActive(locked);
    if (_text)
        _text->SetText(std::move(text));
}

void Lockable::PlayUnlockAnimation() {
    if (_unlockAnimation <= 0 || !ActiveAndEnabled())
        return Setlocked(false, "");
    _unlockAnimationCoroutine.Stop();
    _unlockAnimationCoroutine = StartRoutine(Unlock());
}

void Lockable::ShowLock(float opened, float shaken) {
    auto* lock = _lock->Get<Widget>();
    lock->SetTurn(shaken);
    lock->SetScale(1 + opened * 0.5f);
    lock->SetAlpha(1 - opened);
    // The button comes to light as the lock fades. At exactly 0 it is fully opaque instead, which
    // is why Unlock passes at least 0.01 while it fades.
    _button->Owner().Get<Widget>()->SetAlpha(_lock->ActiveSelf() && opened > 0 ? opened : 1);
}

/// The lock shakes harder and harder, springs open, and the button comes to light.
Task<> Lockable::Unlock() {
    const float SHAKES = 9, WIDEST = 7;         // a second; degrees
    if (_text)
        _text->SetText("");
    for (float passed = 0; passed < _unlockDelay; passed += Time::Delta()) {
        // The swing widens with time: at the default delay of 0.75 it can reach 3.5 degrees after
        // 0.375 seconds and nearly 7 at the end. A delay of 0 skips the loop, and with it the
        // division.
        ShowLock(0, std::sin(passed * SHAKES * 6.2832f) * WIDEST * passed / _unlockDelay);
        co_await NextFrame();
    }
    _button->SetActive(true);
    _button->SetInteractable(true);
    // By default 1.2 - 0.75 = 0.45 seconds of fading. When the delay is as long as the animation,
    // the lock vanishes without a fade.
    float extra = std::max(0.f, _unlockAnimation - _unlockDelay);
    for (float passed = 0; passed < extra; passed += Time::Delta()) {
        ShowLock(std::max(0.01f, passed / extra), 0);
        co_await NextFrame();
    }
    _lock->SetActive(false);
    ShowLock(0, 0);
}
