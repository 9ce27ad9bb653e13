/*
 * Plays the clip before the click is handled, provided the button can be pressed. A release on a
 * disabled button is told through OnClickDisabled, unless the pointer was dragged.
 */
#include "ui/QLVButton.h"
#include "assets/AudioManager.h"
#include "core/ServiceLocator.h"

FIELDS(QLVButton, _text, _audioClip)

void QLVButton::OnPointerClick(const PointerEvent& event) {
    if (auto* audioManager = _interactable ? ServiceLocator::Get<AudioManager>() : nullptr)
        audioManager->PlayUI(_audioClip);
    Button::OnPointerClick(event);
}

void QLVButton::OnPointerUp(const PointerEvent& event) {
    Button::OnPointerUp(event);
    if (!_interactable && !event.Dragged)
        OnClickDisabled.Invoke();
}
