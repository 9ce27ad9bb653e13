/*
 * Swaps a button and the lock over it, at once or by way of an unlock animation. Both ways stop a
 * running animation first, so that an older coroutine can't switch the objects later. While the
 * coroutine runs, the lock object is still active although IsLocked is already false.
 */
#include "ui/controls/Lockable.h"
#include "assets/AudioManager.h"
#include "services/ServiceLocator.h"

FIELDS(Lockable, _lock, _button, _lockButton, _text, _unlockAnimation, _unlockAudio, _unlockDelay)

bool Lockable::IsLocked() const { return _lock->ActiveSelf() && !_unlockAnimationCoroutine.IsRunning(); }

void Lockable::Setlocked(bool locked, std::string text) {
    ShowLocked(locked);
    if (_text)
        _text->SetText(std::move(text));
}

void Lockable::ShowLocked(bool locked) {
    ResetAnimation();
    _button->SetInteractable(!locked);
    _button->SetActive(!locked);
    _lock->SetActive(locked);
}

void Lockable::ResetAnimation() {
    _unlockAnimationCoroutine.Stop();
    if (_unlockAnimation)
        _unlockAnimation->Stop();
}

void Lockable::PlayUnlockAnimation() {
    if (!_unlockAnimation || !ActiveAndEnabled())
        return Setlocked(false, "");
    ResetAnimation();
    _unlockAnimationCoroutine = StartRoutine(Unlock());
}

Task<> Lockable::Unlock() {
    if (_text)
        _text->SetText("");
    _unlockAnimation->Play();
    co_await Seconds(_unlockDelay);
    if (auto* audioManager = ServiceLocator::Get<AudioManager>())
        audioManager->PlayUIFrom(Owner(), _unlockAudio);
    _button->SetActive(true);
    _button->SetInteractable(true);
    // The lock goes when the clip has played out: after a delay of 0.75, a clip of 2 seconds
    // leaves 1.25 to wait. A clip shorter than the delay adds nothing.
    co_await Seconds(std::max(0.f, _unlockAnimation->Length() - _unlockDelay));
    _unlockAnimation->Stop();
    _lock->SetActive(false);
}

void Lockable::OnDisabled() {
    if (_unlockAnimation && _unlockAnimation->IsPlaying())
        ShowLocked(false);
}
