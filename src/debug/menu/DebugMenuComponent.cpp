/*
 * Connects the menu's controls to the values and actions behind them. Toggles and sliders read the
 * value back after each change, so they show what the setter really left.
 */
#include "debug/menu/DebugMenuComponent.h"

FIELDS(DebugMenuComponent, _label)
FIELDS(DebugMenuButton, _button)
FIELDS(DebugMenuToggle, _toggle)
FIELDS(DebugMenuSlider, _slider, _number)

void DebugMenuButton::Initialize(std::string labelText, Action onClickAction) {
    SetLabel(std::move(labelText));
    // Without this, a second Initialize would leave two actions on one click.
    _button->OnClick.RemoveAllListeners();
    _button->OnClick.AddListener(this, std::move(onClickAction));
}

void DebugMenuToggle::Initialize(std::string labelText, std::function<bool()> getter, std::function<void(bool)> setter) {
    SetLabel(std::move(labelText));
    _getter = std::move(getter);
    // Set silently, or merely showing the value would call the setter.
    _toggle->SetIsOnSilently(_getter());
    _toggle->OnValueChanged.RemoveAllListeners();
    _toggle->OnValueChanged.AddListener(this, [this, setter](bool on) {
        setter(on);
        if (_toggle)  // or the menu has closed
            _toggle->SetIsOnSilently(_getter());
    });
}

template <class T> void DebugMenuSlider::Follow(const DebugSliderNode<T>& node, const char* format) {
    auto show = [this, &node, format] {
        _slider->SetValueSilently(float(node.Getter()));
        _number->SetText(NumberText(node.Getter(), format));
    };
    // Removed before the range changes, since a clamped value could otherwise reach the old node's
    // setter.
    _slider->OnValueChanged.RemoveAllListeners();
    _slider->SetRange(float(node.Min), float(node.Max));
    show();
    _slider->OnValueChanged.AddListener(this, [&node, show](float value) {
        // An int slider cuts the fraction: dragged to 3.7 it stores 3, and `show` moves the handle
        // back to 3.
        node.Setter(T(value));
        show();
    });
}

void DebugMenuSlider::Initialize(std::string labelText, const DebugIntSliderNode& node) {
    SetLabel(std::move(labelText));
    Follow(node, "");
}

void DebugMenuSlider::Initialize(std::string labelText, const DebugFloatSliderNode& node) {
    SetLabel(std::move(labelText));
    Follow(node, "N1");
}
