#pragma once
#include "engine/canvas/Controls.h"

/// The unseen area before a figure in which a finger turns it.
class CharacterPreviewButton : public Button {
    OBJECT(CharacterPreviewButton, Button)
public:
    Signal<> OnFingerDown, OnFingerUp;

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
};
