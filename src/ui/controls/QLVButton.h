#pragma once
#include "engine/canvas/Controls.h"

/// A button with a click sound, and a signal for taps while it is disabled.
class QLVButton : public Button {
    OBJECT(QLVButton, Button)
public:
    Signal<> OnClickDisabled;

    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;

protected:
    Optional<Text> _text;
    AssetReference _audioClip;
};
