#pragma once
#include "engine/base/Signal.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/Text.h"

/// What can be pressed: follows touches, and shows one of five states.
class Selectable : public Component, public PointerTarget {
    OBJECT(Selectable, Component)
public:
    bool _interactable = true;

    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);
    WidgetState CurrentState() const;
    /// A finger that comes down on it so soon meant what was there before.
    bool HasJustAppeared() const;
    /// For one that stays but now does something else.
    void AppearAnew();

    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnPointerEnter(const PointerEvent&) override;
    void OnPointerExit(const PointerEvent&) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    /// Shows the state. Called when it changes, and when the control is switched on.
    virtual void DoStateTransition(WidgetState state);
    virtual bool IsSelected() const { return false; }
    void UpdateState();

private:
    bool _pressed = false, _under = false;  // a finger went down on it; that finger, or the mouse, is over it
    WidgetState _shown = WidgetState::Count;
    int _appearedIn = 0;  // that frame
};

class Button : public Selectable {
    OBJECT(Button, Selectable)
public:
    Event<> OnClick;
    void OnPointerClick(const PointerEvent&) override;
};

class Toggle;
/// Keeps one of its toggles on. Toggles in its object's tree join by themselves.
class ToggleGroup : public Component {
    OBJECT(ToggleGroup, Component)
public:
    bool _allowNone = false;

    std::vector<Toggle*> Toggles() const;
    Toggle* Selected() const;
};

/// Setting a new value by code raises the event, the same value doesn't, and there is a silent way.
class Toggle : public Selectable {
    OBJECT(Toggle, Selectable)
public:
    bool _isOn = false;
    Event<bool> OnValueChanged;

    bool IsOn() const { return _isOn; }
    void SetIsOn(bool on) { Set(on, true); }
    void SetIsOnSilently(bool on) { Set(on, false); }
    void OnPointerClick(const PointerEvent&) override;

protected:
    bool IsSelected() const override { return _isOn; }
    /// After each change, and before the event, if there is one.
    virtual void IsOnChanged(bool) {}

private:
    void Set(bool on, bool tell);
};

/// A bar from left to right, dragged by a finger where it is interactable.
class Slider : public Widget, public PointerTarget {
    OBJECT(Slider, Widget)
public:
    float _minValue = 0, _maxValue = 1;
    bool _wholeNumbers = false, _interactable = false;
    Event<float> OnValueChanged;

    float Value() const { return _value; }
    void SetValue(float value) { Set(value, true); }
    void SetValueSilently(float value) { Set(value, false); }
    void SetRange(float least, float most);
    void SetInteractable(bool interactable);
    void ShowHandle(bool show);
    std::string Description() const override { return " " + std::to_string(_value); }

    bool TakesDrags() const override { return _interactable; }
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

protected:
    Rect Reach() const override;
    void PaintContent(Painter& painter) override;
    void OnCloned(const Component& original) override;

private:
    friend struct WidgetMaker;
    void Set(float value, bool tell);
    float Share() const;
    Rect HandlePlace() const;
    float Along(const PointerEvent& event) const;

    FrameLook _bar, _handle;
    float _value = 0;
    float _grip = 0;  // how far from the handle's middle the finger holds it
    bool _showsHandle = true;
};

/// Shows a part of content that is larger than itself. Its children stand in a column, or in a row to scroll sideways.
class Scroll : public Widget, public PointerTarget {
    OBJECT(Scroll, Widget)
public:
    Event<float> OnValueChanged;

    /// 0 at the beginning, 1 at the end.
    float Position() const;
    void SetPosition(float share);
    /// As far as it goes, the widget's middle comes to the middle.
    void ScrollToCenter(const Widget& widget);
    float Beyond() const { return _beyond; }

    bool TakesDrags() const override { return true; }
    void OnBeginDrag(const PointerEvent&) override { _speed = 0, _held = true; }
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent&) override { _held = false; }
    bool OnWheel(float steps) override;

protected:
    bool ClipsContent() const override { return true; }
    bool Draws() const override { return true; }
    Vec2 MeasureContent(float width) override;
    void ArrangeContent(const Rect& inner) override;
    void PaintContent(Painter& painter) override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnCloned(const Component& original) override;

private:
    friend struct WidgetMaker;
    bool Sideways() const { return Layout().Children == LayoutRule::Flow::Row; }
    void MoveTo(float at, bool elastic);
    FrameLook _bar;                          // shows which part this is, in the padding at its side
    float _at = 0, _beyond = 0, _speed = 0;  // canvas units; how much content there is beyond the window
    bool _held = false;
};
