#include "ui/QLVButton.h"

FIELDS(QLVButton, _text, _audioClip)

void QLVButton::OnPointerClick(const PointerEvent& event) { Button::OnPointerClick(event); }

void QLVButton::OnPointerUp(const PointerEvent& event) {
    Button::OnPointerUp(event);
    if (!_interactable && !event.Dragged)
        OnClickDisabled.Invoke();
}
