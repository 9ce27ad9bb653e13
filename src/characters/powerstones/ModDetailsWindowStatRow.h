#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"

/// One stat of a stone, with how it compares. While a stone is enhanced it can be chosen.
class ModDetailsWindowStatRow : public Component {
    OBJECT(ModDetailsWindowStatRow, Component)
public:
    Signal<int> OnStatSelected;

    Ref<Text> MainStatText;
    Ref<Widget> NeturalIcon, UpArrow, DownArrow, NewIcon;

    void Init(int statIndex, bool isMax);
    /// A line at its maximum refuses.
    void AllowStatSelection(bool allowStatSelection);
    bool IsMax() const { return _maxed; }
    void SetSelected(bool selected) { Animator->SetBool("selected", selected); }
    int StatIndex() const { return _statIndex; }

protected:
    void OnCreated() override;

private:
    void OnButton();

    Ref<Button> MainButton;
    Ref<::Animator> Animator;

    int _statIndex = 0;
    bool _maxed = false;
};
