#pragma once
#include "engine/canvas/Controls.h"

/// A toggle with a sound for being switched on by a tap, things that show only meanwhile, and a signal for taps while it is
/// disabled.
class QLVToggle : public Toggle {
    OBJECT(QLVToggle, Toggle)
public:
    Signal<> OnClickDisabled;

    void OnPointerClick(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;

protected:
    void OnEnabled() override;
    void IsOnChanged(bool tell) override;

private:
    void ShowWhatIsSelected();

    Optional<Text> _text;
    std::vector<Ref<Object>> _enableWhileSelected;
    AssetReference _audioClip;
    bool _isBeingTapped = false;  // a screen that is being set up makes no noise
};
