#include "characters/roster/CharacterPreviewButton.h"

FIELDS(CharacterPreviewButton)

void CharacterPreviewButton::OnPointerDown(const PointerEvent& event) {
    Button::OnPointerDown(event);
    OnFingerDown.Invoke();
}

void CharacterPreviewButton::OnPointerUp(const PointerEvent& event) {
    Button::OnPointerUp(event);
    OnFingerUp.Invoke();
}
