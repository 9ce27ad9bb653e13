#pragma once
#include "engine/canvas/Controls.h"

class HomeStateUICharacterRenderer;

/// The unseen area before a figure in which a finger turns it.
class CharacterPreviewButton : public Button {
    OBJECT(CharacterPreviewButton, Button)
public:
    Signal<> OnFingerDown, OnFingerUp;

    /// Whoever is there at a touch. The screen keeps him in a field.
    void Turn(const Ref<HomeStateUICharacterRenderer>& figure);
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
};
