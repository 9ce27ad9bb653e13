#include "characters/roster/CharacterPreviewButton.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"

FIELDS(CharacterPreviewButton)

void CharacterPreviewButton::Turn(const Ref<HomeStateUICharacterRenderer>& figure) {
    auto passOn = [&](auto& event, void (HomeStateUICharacterRenderer::*method)()) {
        event.AddListener(this, [&figure, method] {
            if (figure)
                (*figure.*method)();
        });
    };
    passOn(OnFingerDown, &HomeStateUICharacterRenderer::OnFingerDown);
    passOn(OnFingerUp, &HomeStateUICharacterRenderer::OnFingerUp);
    passOn(OnClick, &HomeStateUICharacterRenderer::OnTap);
}

void CharacterPreviewButton::OnPointerDown(const PointerEvent& event) {
    Button::OnPointerDown(event);
    OnFingerDown.Invoke();
}

void CharacterPreviewButton::OnPointerUp(const PointerEvent& event) {
    Button::OnPointerUp(event);
    OnFingerUp.Invoke();
}
