#pragma once
#include "debug/menu/DebugNode.h"
#include "engine/canvas/Controls.h"

/// A control of the debug menu.
class DebugMenuComponent : public Component {
    OBJECT(DebugMenuComponent, Component)
public:
    void SetLabel(std::string text) { _label->SetPlainText(std::move(text)); }

private:
    Ref<Text> _label;
};

class DebugMenuButton : public DebugMenuComponent {
    OBJECT(DebugMenuButton, DebugMenuComponent)
public:
    void Initialize(std::string labelText, Action onClickAction);

private:
    Ref<Button> _button;
};

/// Follows its value, whoever changes that.
class DebugMenuToggle : public DebugMenuComponent {
    OBJECT(DebugMenuToggle, DebugMenuComponent)
public:
    void Initialize(std::string labelText, std::function<bool()> getter, std::function<void(bool)> setter);

protected:
    void OnFrame() override { _toggle->SetIsOnSilently(_getter && _getter()); }

private:
    Ref<Toggle> _toggle;
    std::function<bool()> _getter;
};

/// A slider with its value as a number beside it.
class DebugMenuSlider : public DebugMenuComponent {
    OBJECT(DebugMenuSlider, DebugMenuComponent)
public:
    /// The node must outlive it.
    void Initialize(std::string labelText, const DebugIntSliderNode& node);
    void Initialize(std::string labelText, const DebugFloatSliderNode& node);

private:
    template <class T> void Follow(const DebugSliderNode<T>& node, const char* format);

    Ref<Slider> _slider;
    Ref<Text> _number;
};
