/*
 * Plays its sound before the base handles the click, and signals a release on a disabled button
 * unless it was a drag.
 */
#include "ui/controls/QLVButton.h"
#include "ui/controls/ControlSound.h"

FIELDS(QLVButton, _text, _audioClip)

void QLVButton::OnPointerClick(const PointerEvent& event) {
    if (_interactable)
        PlayControlSound(_audioClip);
    Button::OnPointerClick(event);
}

void QLVButton::OnPointerUp(const PointerEvent& event) {
    Button::OnPointerUp(event);
    if (!_interactable && !event.Dragged)
        OnClickDisabled.Invoke();
}
