#pragma once
#include "engine/canvas/Controls.h"

/// An on/off switch: a button, and what it shows in each position.
class QLVFancyButtonToggle : public Component {
    OBJECT(QLVFancyButtonToggle, Component)
public:
    Signal<bool> OnValueChanged;

    bool Value() const { return _value; }
    /// Silent: for a switch that only shows what is stored elsewhere.
    void SetValue(bool enable, bool silent);
    bool Interactable() const { return _buttonToggle->Interactable(); }
    void SetInteractable(bool interactable) { _buttonToggle->SetInteractable(interactable); }

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Ref<Button> _buttonToggle;
    Ref<Object> _onGroup, _offGroup;
    bool _defaultValue = false;

    bool _value = false, _initialized = false;
};
