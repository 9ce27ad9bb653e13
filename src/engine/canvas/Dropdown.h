#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"

/// A dropdown's open list. It lies over the whole screen, so that a tap beside it closes it.
class DropdownList : public Component, public PointerTarget {
    OBJECT(DropdownList, Component)
public:
    Optional<Animator> _animator;
    Ref<Scroll> _menu;
    TemplateOf<Toggle> _item;

    Signal<int> OnChosen;  // -1 for none

    void Show(const std::vector<std::string>& options, int value, const Rect& beside);
    void Close();

    void OnPointerClick(const PointerEvent&) override { OnChosen.Invoke(-1); }
};

/// Shows one text of several, and the others in a list when it is tapped.
class Dropdown : public Selectable {
    OBJECT(Dropdown, Selectable)
public:
    std::vector<std::string> _options;
    Optional<Text> _captionText;
    TemplateOf<DropdownList> _list;

    Event<int> OnValueChanged;

    const std::vector<std::string>& Options() const { return _options; }
    /// The value stays, as far as there is an option for it.
    void SetOptions(std::vector<std::string> options);
    int Value() const { return _value; }
    void SetValue(int value) { Set(value, true); }
    void SetValueSilently(int value) { Set(value, false); }

    bool IsOpen() const { return bool(_open); }
    virtual void Show();
    virtual void Hide();

    void OnPointerClick(const PointerEvent&) override;

protected:
    void OnCreated() override;
    void OnDisabled() override;
    bool IsSelected() const override { return IsOpen(); }

private:
    void Set(int value, bool tell);
    void OnChosen(int option);

    int _value = 0;
    Ref<DropdownList> _open;
};
