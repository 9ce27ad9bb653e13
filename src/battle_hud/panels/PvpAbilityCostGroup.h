#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"

class Ability;

/// What an ability costs its squad in the arena, in colours that say whether the squad can pay, and whether it was cheaper
/// before.
class PvpAbilityCostGroup : public Component {
    OBJECT(PvpAbilityCostGroup, Component)
public:
    void SetCost(const Ability& ability, bool canAfford);

protected:
    void OnEnabled() override { _lastFrameManaCost = -1; }

private:
    Ref<Animator> _manaCoseAnimator;
    Ref<Widget> _manaCostBG;
    Ref<Text> _manaCostTextMet, _manaCostTextUnmet;
    Color _manaCostBGColorMet, _manaCostTextColorMet, _manaCostBGColorUnmet, _manaCostTextColorUnmet;
    Color _manaCostBGColorMetDiscount, _manaCostTextColorMetDiscount, _manaCostBGColorUnmetDiscount,
        _manaCostTextColorUnmetDiscount;
    Color _manaCostBGColorMetExpensive, _manaCostTextColorMetExpensive, _manaCostBGColorUnmetExpensive,
        _manaCostTextColorUnmetExpensive;

    int _lastFrameManaCost = -1;  // none
};
